import type { GitState, LinkedState, UnlinkedState } from '../../../shared/bridge/areas/git.ts';
import type { ProjectGitLink, ProjectRecord } from '../../../shared/records/project.ts';
import { remoteRef } from '../../git/branches/names.ts';
import { type GitTarget, githubSlug } from '../../git/remote/address.ts';
import { gitFailureText } from '../../git/remote/git-error.ts';
import { serviceHosts } from '../../settings/service-hosts.ts';
import type { LinkContext } from './access.ts';

const unlinked: UnlinkedState = {
  linked: false,
  hasToken: false,
  github: null,
  autoPublish: false,
  managed: false,
  autoSync: 'off',
};

/** Only the `full` state asks the repository. Whatever fails is told in `error`. */
export async function readGitState(
  context: LinkContext,
  project: ProjectRecord,
  full: boolean,
): Promise<GitState> {
  const { access } = context;
  if (!project.git) {
    const { sharedFrom } = await context.settings.read(project);
    const known = await access.known(project).catch(() => undefined);
    return { ...unlinked, ...(known && { known }), ...(sharedFrom && { shared: true }) };
  }
  const otherEnv = access.otherEnv(project);
  const state: LinkedState = {
    ...describeLink(project.git, access.workBranch()),
    ...(otherEnv && { otherEnv }),
  };
  try {
    const { token } = await access.target(project);
    state.hasToken = Boolean(token);
    state.autoPublish = (await access.cloudApp(project))?.git_auto_publish === true;
    if (!full) return state;
    return {
      ...state,
      ...(await access.withTarget(project, (target) => compare(context, project.dir, target))),
    };
  } catch (error) {
    return { ...state, error: gitFailureText(error) };
  }
}

function describeLink(link: ProjectGitLink, workBranch: string): LinkedState {
  const { url, branch, managed = false, autoSync = 'off', branchMode = false } = link;
  const github = githubSlug(url);
  const range = [branch, workBranch].map(encodeURIComponent).join('...');
  const prUrl = github && `${serviceHosts.github}/${github}/compare/${range}?expand=1`;
  return {
    ...{
      linked: true,
      url,
      branch,
      github,
      managed,
      autoSync,
      branchMode,
      hasToken: false,
      autoPublish: false,
    },
    ...(branchMode && { workBranch, prUrl }),
  };
}

async function compare({ git, access }: LinkContext, dir: string, target: GitTarget) {
  const status = await git.remoteStatus(dir, target);
  const [recent, open] = await Promise.all([
    status.remoteEmpty ? [] : git.recentCommits(dir, remoteRef(target.branch)),
    git.listRemoteFixBranches(dir, target),
  ]);
  return {
    status,
    team: { recent, branches: open.map(({ name }) => ({ name, mine: name === access.workBranch() })) },
  };
}
