import { lastingAddress } from '../../../shared/lasting-address.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import { mainBranch } from '../../git/branches/names.ts';
import { normalizeRepoAddress } from '../../git/remote/address.ts';
import { AppError } from '../../operations/errors.ts';
import { appText } from '../../settings/language.ts';
import type { LinkContext } from './access.ts';
import { meetRepository } from './meet-repository.ts';

export async function createManaged(
  context: LinkContext,
  project: ProjectRecord,
  withKeys?: boolean,
): Promise<string> {
  if (project.git) throw new AppError('git.alreadyLinked');
  if (!context.auth.isLoggedIn()) throw new AppError('git.managedNeedLogin');
  const known = await context.access.known(project);
  if (known && !known.managed) throw new AppError('git.knownElsewhere', { repo: known.repo });
  const { app } = (await context.ensureCloudApp(project.id)).detail;
  await context.git.saveAll(project.dir, 'save before linking repository');
  const { repo } = await attach(context, project, app.id, withKeys);
  return known ? appText('git.linked') : appText('git.created', { repo });
}

/** The cloud has lost the repository: it makes another, which gets the project's history. */
export async function reattachManaged(context: LinkContext, project: ProjectRecord): Promise<ProjectRecord> {
  const appId = await context.access.appId(project);
  if (!appId) throw new AppError('git.managedNeedLogin');
  return (await attach(context, project, appId)).record;
}

async function attach(context: LinkContext, project: ProjectRecord, appId: string, withKeys?: boolean) {
  const { cloud, access, projects, auth } = context;
  const answer = await cloud.repo(appId, { action: 'ensure' });
  const url = normalizeRepoAddress(answer.url ?? '');
  const { branch = mainBranch, autoSync = 'publish' } = project.git ?? {};
  await meetRepository(context, project, { url, branch, token: access.keep(project, answer), withKeys });
  const home = { url: lastingAddress(auth.cloudUrl), appId };
  const record = await projects.setGit(project.id, { url, branch, managed: true, autoSync, cloud: home });
  await access.tellCloud(project);
  return { record, repo: answer.repo ?? url };
}

export async function invite(
  context: LinkContext,
  project: ProjectRecord,
  username: string,
): Promise<string> {
  const { answer, user } = await askAbout(context, project, 'invite', username);
  return appText(answer.invited ? 'git.invited' : 'git.alreadyCollaborator', { user });
}

export async function transfer(
  context: LinkContext,
  project: ProjectRecord,
  username: string,
): Promise<string> {
  const { answer, user, link } = await askAbout(context, project, 'transfer', username);
  const url = normalizeRepoAddress(answer.url ?? '');
  await context.projects.setGit(project.id, { ...link, url, managed: false });
  context.access.forget(project);
  await context.access.tellCloud(project);
  return appText('git.transferred', { user, repo: answer.repo ?? url });
}

async function askAbout(
  context: LinkContext,
  project: ProjectRecord,
  action: 'invite' | 'transfer',
  username: string,
) {
  const appId = await context.cloudAppIdOf(project.id);
  const link = project.git;
  if (!appId || !link?.managed) throw new AppError('git.notManaged');
  const user = username.trim().replace(/^@/, '');
  return { answer: await context.cloud.repo(appId, { action, username: user }), user, link };
}
