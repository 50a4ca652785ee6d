import { git } from '../../shared/bridge/areas/git.ts';
import { projects as projectRequests } from '../../shared/bridge/areas/projects.ts';
import { publish } from '../../shared/bridge/areas/release/publish.ts';
import type { ProjectEvent } from '../../shared/records/session-event.ts';
import { cloneErrorText, GitError } from '../git/remote/git-error.ts';
import { invalidRequestError, UserError } from '../operations/errors.ts';
import type { RegisterHandler } from '../operations/registry.ts';
import type { ProjectManager } from '../projects/manager.ts';
import type { RepoBackfill } from './backfill.ts';
import { targetOf } from './link/own-repository.ts';
import type { RepoLinkManager } from './link-manager.ts';
import type { GitTokens } from './token-store.ts';

export interface RepositoryOperations {
  handle: RegisterHandler;
  projects: Pick<ProjectManager, 'require' | 'adopt'>;
  links: RepoLinkManager;
  backfill: RepoBackfill;
  creds: GitTokens;
  isLoggedIn(): boolean;
  /** What is known here of the project's state in the cloud is out of date. */
  cloudChanged(projectId: string): void;
  /** How the window hears of a project that is only being made. */
  tellNew(event: ProjectEvent): void;
  /** False when the connected account has no say over the project's repository. */
  useAccountToken(projectId: string): Promise<boolean>;
}

export function registerRepositoryOperations(parts: RepositoryOperations): void {
  registerLink(parts);
  registerManaged(parts);
  registerAdopting(parts);
}

function registerLink(parts: RepositoryOperations): void {
  const { handle, projects, links, cloudChanged, useAccountToken } = parts;
  const find = (id: string) => projects.require(id);
  handle(git.gitGet, async (_page, id) => links.state(await find(id)));
  handle(git.gitLink, async (_page, { projectId, ...request }) => links.link(await find(projectId), request));
  handle(git.gitUnlink, async (_page, id) => links.unlink(await find(id)));
  handle(git.gitPull, async (_page, id) => links.pull(await find(id)));
  handle(git.gitPush, async (_page, { projectId, withKeys }) => links.push(await find(projectId), withKeys));
  handle(git.gitResolve, async (_page, { projectId, side }) => {
    if (side !== 'ours' && side !== 'theirs') throw invalidRequestError();
    return links.resolve(await find(projectId), side);
  });
  handle(git.gitAutoSync, async (_page, { projectId, mode, branchMode }) => {
    if (!['off', 'turn', 'publish'].includes(mode)) throw invalidRequestError();
    return links.setAutoSync(await find(projectId), mode, branchMode ?? undefined);
  });
  handle(git.gitAutoPublish, async (_page, { projectId, on, withKeys }) => {
    const result = await links.setAutoPublish(await find(projectId), on, withKeys);
    cloudChanged(projectId);
    return result;
  });
  handle(publish.publishUseGithub, (_page, id) => useAccountToken(id));
}

function registerManaged({ handle, projects, links, backfill, isLoggedIn }: RepositoryOperations): void {
  const find = (id: string) => projects.require(id);
  handle(git.gitCreate, async (_page, { projectId, withKeys }) =>
    links.createManaged(await find(projectId), withKeys),
  );
  handle(git.gitInvite, async (_page, { projectId, username }) =>
    links.invite(await find(projectId), username),
  );
  handle(git.gitTransfer, async (_page, { projectId, username }) =>
    links.transfer(await find(projectId), username),
  );
  handle(git.gitBackfillList, () => (isLoggedIn() ? backfill.pending() : []));
  handle(git.gitBackfillRun, (_page, ids) => backfill.createAll(ids));
}

function registerAdopting({ handle, projects, creds, tellNew }: RepositoryOperations): void {
  handle(projectRequests.adoptProject, async (_page, { name, languages, defaultLanguage, ...source }) => {
    try {
      const target = targetOf(source);
      const record = await projects.adopt(
        {
          name,
          languages,
          defaultLanguage,
          ...target,
          onStage: (stage) => tellNew({ type: 'restore_progress', ...stage }),
        },
        (line) => tellNew({ type: 'scaffold_log', line }),
      );
      await creds.set(record.id, target.token);
      return record;
    } catch (error) {
      throw error instanceof GitError ? new UserError(cloneErrorText(error)) : error;
    }
  });
}
