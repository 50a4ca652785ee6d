import { orStopped } from '../../common/waiting/or-stopped.ts';
import { makeQueues } from '../../common/waiting/queue.ts';
import type { GitRunResult, GitState, MergeSide } from '../../shared/bridge/areas/git.ts';
import type { GitAutoSync, ProjectRecord } from '../../shared/records/project.ts';
import type { GitTarget } from '../git/remote/address.ts';
import { GitError, gitFailureText } from '../git/remote/git-error.ts';
import { AppError } from '../operations/errors.ts';
import { appText } from '../settings/language.ts';
import { isClosed, LinkAccess, type LinkContext } from './link/access.ts';
import { announce } from './link/announce.ts';
import { bestEffort } from './link/best-effort.ts';
import { preTurnPull, pull, pushAndTell, pushUnattended, resolve } from './link/exchange.ts';
import { createManaged, invite, transfer } from './link/managed-repository.ts';
import { followBranch } from './link/meet-repository.ts';
import { type LinkRequest, letGoOfLeft, link, unlink } from './link/own-repository.ts';
import type { LinkParts } from './link/parts.ts';
import { switchOff, switchOn } from './link/publish-on-push.ts';
import { readGitState } from './link/state.ts';

/** Does something with a project's repository, and answers the words for it. */
type Action = (context: LinkContext, project: ProjectRecord) => Promise<string>;

const besideTurn = { needIdle: false };

/** What the repository has already comes at once; a conflict is the next pull's, which can ask. */
const andPull =
  (action: Action): Action =>
  async (context, project) => {
    const message = await action(context, project);
    const linked = await context.projects.get(project.id);
    if (linked) await bestEffort(pull(context, linked));
    return message;
  };

/** Ties each project to one repository and keeps the two in step. Its actions answer their failures, never throw them. */
export class RepoLinkManager {
  readonly #context: LinkContext;
  /** One action at a time for each project. A turn that begins meanwhile waits here, in its pull. */
  readonly #queues = makeQueues();

  constructor(parts: LinkParts) {
    this.#context = { ...parts, access: new LinkAccess(parts) };
  }

  state(project: ProjectRecord, full = true): Promise<GitState> {
    return readGitState(this.#context, project, full);
  }

  repoToken(project: ProjectRecord): Promise<string | undefined> {
    return this.#context.access.repoToken(project);
  }

  followBranch(project: ProjectRecord, target: GitTarget): Promise<GitTarget> {
    return followBranch(this.#context, project, target);
  }

  link(project: ProjectRecord, request: LinkRequest): Promise<GitRunResult> {
    return this.#run(
      project,
      andPull((...given) => link(...given, request)),
    );
  }

  unlink(project: ProjectRecord): Promise<GitRunResult> {
    return this.#run(project, unlink, besideTurn);
  }

  pull(project: ProjectRecord): Promise<GitRunResult> {
    return this.#run(project, pull);
  }

  /** Of a pull that was cut off, the person and the agent hear now. */
  async finishPull(project: ProjectRecord): Promise<void> {
    const arrival = await this.#context.git.absorbPulledFiles(project.dir);
    if (arrival) await announce(this.#context, project, arrival);
  }

  resolve(project: ProjectRecord, side: MergeSide): Promise<GitRunResult> {
    return this.#run(project, (...given) => resolve(...given, side));
  }

  push(project: ProjectRecord, withKeys?: boolean): Promise<GitRunResult> {
    return this.#run(project, (...given) => pushAndTell(...given, withKeys));
  }

  createManaged(project: ProjectRecord, withKeys?: boolean): Promise<GitRunResult> {
    return this.#run(
      project,
      andPull((...given) => createManaged(...given, withKeys)),
    );
  }

  invite(project: ProjectRecord, username: string): Promise<GitRunResult> {
    return this.#run(project, (...given) => invite(...given, username), besideTurn);
  }

  transfer(project: ProjectRecord, username: string): Promise<GitRunResult> {
    return this.#run(project, (...given) => transfer(...given, username));
  }

  setAutoSync(project: ProjectRecord, mode: GitAutoSync, branchMode?: boolean): Promise<GitRunResult> {
    const store: Action = async ({ projects }, { id, git }) => {
      if (!git) throw new AppError('git.notLinked');
      await projects.setGit(id, { ...git, autoSync: mode, branchMode: branchMode ?? git.branchMode });
      if (branchMode === undefined) return appText(`git.autoSync.${mode}`);
      return appText(branchMode ? 'git.branchModeOn' : 'git.branchModeOff');
    };
    return this.#run(project, store, besideTurn);
  }

  setAutoPublish(project: ProjectRecord, on: boolean, withKeys?: boolean): Promise<GitRunResult> {
    return this.#run(project, on ? (...given) => switchOn(...given, withKeys) : switchOff);
  }

  /** Pulls; never fails. */
  async beforeTurn(project: ProjectRecord, stopped?: AbortSignal): Promise<void> {
    const pullLinked = async (record: ProjectRecord) => {
      if (record.git && record.source?.kind !== 'publish' && !this.#context.access.otherEnv(record))
        await preTurnPull(this.#context, record, stopped);
    };
    // Stop doesn't wait for an action that is ahead in the queue either.
    await orStopped(bestEffort(this.#inTurn(project, pullLinked)), stopped).catch(() => {});
  }

  /** Pushes when the link asks for that; never fails. The next turn doesn't wait for it. */
  async autoPush(project: ProjectRecord, reason: 'turn' | 'publish'): Promise<void> {
    const { hub, access } = this.#context;
    const pushIfWanted = async () => {
      const record = await this.#inTurn(project, async (now) => now);
      const wanted = record.git?.autoSync === 'turn' || record.git?.autoSync === reason;
      if (wanted && !hub.isBusy(project.id) && !access.otherEnv(record))
        await pushUnattended(this.#context, record, () => this.pull(record));
    };
    await bestEffort(pushIfWanted());
  }

  async #current(project: ProjectRecord): Promise<ProjectRecord> {
    return (await this.#context.projects.get(project.id)) ?? project;
  }

  #inTurn<T>(project: ProjectRecord, work: (project: ProjectRecord) => Promise<T>): Promise<T> {
    return this.#queues(project.id, async () =>
      work(await letGoOfLeft(this.#context, await this.#current(project))),
    );
  }

  async #run(project: ProjectRecord, action: Action, { needIdle = true } = {}): Promise<GitRunResult> {
    const state = async (full: boolean) => this.state(await this.#current(project), full);
    if (needIdle && this.#context.hub.isBusy(project.id))
      return { ok: false, code: 'busy', message: appText('git.busy'), state: await state(false) };
    try {
      const message = await this.#inTurn(project, (record) => action(this.#context, record));
      return { ok: true, message, state: await state(true) };
    } catch (error) {
      const message = gitFailureText(error);
      if (!(error instanceof GitError))
        return { ok: false, code: 'error', message, state: await state(false) };
      return {
        ok: false,
        code: error.code,
        message,
        files: error.files,
        state: await state(!isClosed(error)),
      };
    }
  }
}
