import { textOrEmpty } from '../../../shared/as-object.ts';
import type { KnownRepository } from '../../../shared/bridge/areas/git.ts';
import { lastingAddress } from '../../../shared/lasting-address.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { CloudApp } from '../../../shared/records/publishing/cloud-app.ts';
import { repositoryName } from '../../cloud/apps/keep-in-step.ts';
import type { RepoAnswer } from '../../cloud/endpoints/apps.ts';
import { workBranchName } from '../../git/branches/names.ts';
import { type GitTarget, githubSlug } from '../../git/remote/address.ts';
import { GitError } from '../../git/remote/git-error.ts';
import { AppError, CloudError } from '../../operations/errors.ts';
import { readProductLink } from '../../projects/product-link.ts';
import type { LinkParts } from './parts.ts';

const usualLifeMs = 3_000_000;
const renewBeforeMs = 300_000;

/** Where a project's repository is, and what opens it. */
export class LinkAccess {
  readonly #parts: LinkParts;
  readonly #now: () => number;
  /** The cloud's tokens for the repositories it keeps, by project. */
  readonly #tokens = new Map<string, { token: string; exp: number }>();

  constructor(parts: LinkParts) {
    this.#parts = parts;
    this.#now = parts.now ?? Date.now;
  }

  /** The project's app in the cloud, as long as somebody is signed in to ask about it. */
  async appId({ id }: ProjectRecord): Promise<string | null> {
    const { auth, cloudAppIdOf } = this.#parts;
    return auth.isLoggedIn() ? cloudAppIdOf(id) : null;
  }

  async cloudApp({ id }: ProjectRecord): Promise<CloudApp | null> {
    const { auth, cloudAppOf } = this.#parts;
    const detail = auth.isLoggedIn() ? await cloudAppOf(id).catch(() => null) : null;
    return detail?.app ?? null;
  }

  /** The product's repository, where it was linked on another computer and isn't the one that is linked here. */
  async known(project: ProjectRecord): Promise<KnownRepository | undefined> {
    const { git: link, dir } = project;
    const app = await this.cloudApp(project);
    const { sharedFrom, untoldRepository } = await this.#parts.settings.read(project);
    // What was changed here counts until the cloud has heard of it. From a member it never does.
    if (untoldRepository && !sharedFrom) return undefined;
    if (!app) {
      const url = link ? '' : textOrEmpty((await readProductLink(dir))?.repository);
      return url ? { repo: githubSlug(url) ?? url, managed: false } : undefined;
    }
    const repo = app.git_repo;
    const linked = link && repositoryName(link, app);
    if (!repo || linked?.toLowerCase() === repo.toLowerCase()) return undefined;
    const hosted = sharedFrom ? undefined : await this.#hosted(app.id);
    return { repo, managed: hosted?.repo === repo };
  }

  /** What the cloud hosts for an app. Asked for at once, it would be made. */
  async #hosted(appId: string): Promise<RepoAnswer | undefined> {
    const { cloud } = this.#parts;
    try {
      await cloud.repo(appId, { action: 'token' });
    } catch (error) {
      if (error instanceof CloudError && error.status === 409) return undefined;
      throw error;
    }
    return cloud.repo(appId, { action: 'ensure' });
  }

  /** The cloud follows the project's link now, or as soon as its app can be read again. */
  async tellCloud(project: ProjectRecord): Promise<void> {
    await this.#parts.settings.update(project, { untoldRepository: true });
    await this.cloudApp(project);
  }

  /** The other cloud to which a managed repository belongs. */
  otherEnv({ git }: ProjectRecord): string | null {
    const home = git?.managed && git.cloud?.url;
    return home && lastingAddress(home) !== lastingAddress(this.#parts.auth.cloudUrl) ? home : null;
  }

  workBranch(): string {
    return workBranchName(this.#parts.auth.state().user?.email ?? undefined);
  }

  withWorkBranch(project: ProjectRecord, target: GitTarget): GitTarget {
    return project.git?.branchMode ? { ...target, branch: this.workBranch() } : target;
  }

  async target(project: ProjectRecord): Promise<GitTarget> {
    if (!project.git) throw new AppError('git.notLinked');
    const { url, branch, managed } = project.git;
    const other = this.otherEnv(project);
    if (other) throw new AppError('git.managedOtherEnv', { url: other });
    if (managed && !this.#parts.auth.isLoggedIn()) throw new AppError('git.managedNeedLogin');
    const token = managed ? await this.#managedToken(project) : await this.#parts.creds.get(project.id);
    return { url, branch, token };
  }

  /** A token of the cloud can end early: the cloud is asked once for another, or for why there is none. */
  async withTarget<T>(project: ProjectRecord, work: (target: GitTarget) => Promise<T>): Promise<T> {
    try {
      return await work(await this.target(project));
    } catch (error) {
      if (!project.git?.managed || !isClosed(error)) throw error;
      this.forget(project);
      return work(await this.target(project));
    }
  }

  /** The cloud's token for a repository that it keeps; nothing for any other, and when there is none to be had. */
  async repoToken(project: ProjectRecord): Promise<string | undefined> {
    return project.git?.managed ? (await this.target(project).catch(() => undefined))?.token : undefined;
  }

  keep({ id }: ProjectRecord, { token, expires_at }: RepoAnswer): string | undefined {
    if (token)
      this.#tokens.set(id, { token, exp: Date.parse(expires_at ?? '') || this.#now() + usualLifeMs });
    return token;
  }

  forget({ id }: ProjectRecord): void {
    this.#tokens.delete(id);
  }

  async #managedToken(project: ProjectRecord): Promise<string | undefined> {
    const kept = this.#tokens.get(project.id);
    if (kept && kept.exp - this.#now() > renewBeforeMs) return kept.token;
    const appId = await this.appId(project);
    return appId ? this.keep(project, await this.#parts.cloud.repo(appId, { action: 'token' })) : undefined;
  }
}

/** The repository didn't let us in; asking it more is of no use. */
export const isClosed = (error: unknown): boolean =>
  error instanceof GitError && (error.code === 'auth' || error.code === 'notfound');

export type LinkContext = LinkParts & { access: LinkAccess };
