import type { PublishSource } from '../../../shared/records/product-code.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { CloudBuild } from '../../../shared/records/publishing/cloud-app.ts';
import type { BoardReport, BoardRow } from '../../../shared/records/publishing/publish-board.ts';
import type { StoreVersions } from '../../cloud/endpoints/publish-client.ts';
import { remoteRef } from '../../git/branches/names.ts';
import type { Git } from '../../git/git.ts';
import { type FixPushParts, fixBranchesWithChanges } from '../repository/push-fixes.ts';
import { readBuildNames, readPublishState } from '../state/publish-state.ts';
import { nameFor } from '../state/store-names.ts';
import { boardRows } from './board-rows.ts';
import { type AppScope, appScope, changeCountsByScope, countSinceBuild } from './commit-counts.ts';

export interface BoardParts extends FixPushParts {
  git: FixPushParts['git'] & Pick<Git, 'lastCommit' | 'remoteStatus' | 'commitsTouching'>;
  webUrl(project: ProjectRecord): Promise<string | null>;
  /** None without a cloud app. */
  builds(project: ProjectRecord): Promise<CloudBuild[]>;
  live(project: ProjectRecord): Promise<StoreVersions | null>;
}

type Report = Omit<BoardReport, 'tfAutoUpload' | 'tfCloudUpload'>;
type News = Pick<Report, 'newCommits' | 'sharedCommits' | 'sharedPaths' | 'latest'>;

const unknown = () => null;

/** Always answers: what can't be read is marked as such. */
export async function computePublishBoard(
  parts: BoardParts,
  project: ProjectRecord,
  source: PublishSource,
): Promise<Report> {
  const { git } = parts;
  const { dir } = project;
  const scope = await appScope(dir, source.appRoot);
  const [state, names, webUrl, news, fixes, listed, versions, head] = await Promise.all([
    readPublishState(project),
    readBuildNames(project),
    source.targets.includes('web') ? parts.webUrl(project).catch(unknown) : null,
    repositoryNews(parts, project, scope),
    source.tova ? [] : fixBranchesWithChanges(git, dir),
    parts.builds(project).catch(unknown),
    parts.live(project).catch(unknown),
    git.lastCommit(dir),
  ]);
  const builds = (listed ?? []).map((build) => {
    const commit = state.commits[build.id];
    return commit ? { ...build, commit } : build;
  });
  const counted = async (row: BoardRow): Promise<BoardRow> => {
    if (!('build' in row) || !row.build || !head) return row;
    const built = { sha: row.build.commit?.sha, createdAt: row.build.created_at };
    const counts = await countSinceBuild(
      (...args) => git.commitsTouching(dir, ...args),
      scope,
      built,
      head.sha,
    );
    const name = nameFor(row.target, source);
    // No store takes it any more, even if no version holds the app's new name yet.
    const isRenamed = Boolean(name) && (names[row.build.id] ?? name) !== name;
    return { ...row, ...counts, codeAhead: Math.max(counts.codeAhead, Number(isRenamed)) };
  };
  return {
    source,
    rows: await Promise.all(boardRows(source, builds, webUrl, versions).map(counted)),
    repoUnreachable: !source.tova && project.git !== undefined && news.newCommits === null,
    ...news,
    head,
    unpushedFixes: fixes.filter((branch) => !state.pushed.includes(branch)),
    pushedFixes: fixes.filter((branch) => state.pushed.includes(branch)),
    check: state.check,
    builds,
    ...(!listed && { buildsUnavailable: true }),
  };
}

/** What the repository has and the project lacks. */
async function repositoryNews(parts: BoardParts, project: ProjectRecord, scope: AppScope): Promise<News> {
  const { git } = parts;
  const behind = await remoteBehindCount(parts, project);
  const plain = { newCommits: behind, sharedCommits: 0, sharedPaths: [], latest: null };
  if (!behind || !project.git) return plain;
  const to = remoteRef(project.git.branch);
  const commits = await git.commitsTouching(project.dir, { from: 'HEAD', to }, [
    ...scope.app,
    ...scope.shared,
  ]);
  const counts = commits && changeCountsByScope(commits, scope);
  const latest = await git.lastCommit(project.dir, counts?.newest ?? to);
  if (!counts) return { ...plain, latest };
  return { newCommits: counts.app, sharedCommits: counts.shared, sharedPaths: counts.sharedPaths, latest };
}

async function remoteBehindCount(
  { git, repoToken }: BoardParts,
  project: ProjectRecord,
): Promise<number | null> {
  if (!project.git) return null;
  const { url, branch } = project.git;
  try {
    return (await git.remoteStatus(project.dir, { url, branch, token: await repoToken(project) })).behind;
  } catch {
    return null;
  }
}
