import { createHash } from 'node:crypto';
import { lastingAddress } from '../../../shared/lasting-address.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import { saidFiles, wordsOf } from '../../agent/conversation/notes.ts';
import { collectPublishFiles } from '../../archive/collect-files.ts';
import { secretFiles } from '../../archive/public-files.ts';
import { deploySettingsOf } from '../../cloud/apps/deploy-settings.ts';
import { cloudFailure, fetchWithTimeout } from '../../cloud/transfer.ts';
import { githubSlug } from '../../git/remote/address.ts';
import { AppError } from '../../operations/errors.ts';
import { appText } from '../../settings/language.ts';
import type { LinkContext } from './access.ts';
import { bestEffort } from './best-effort.ts';
import { publishScriptPath, publishWorkflowPath, publishWorkflowTemplate } from './publish-workflow.ts';

export async function switchOn(
  context: LinkContext,
  project: ProjectRecord,
  withKeys?: boolean,
): Promise<string> {
  const { git, cloud, settings, auth, access } = context;
  const { repo, branch, token } = await githubTarget(context, project);
  if (!token) throw new AppError('git.autoNeedToken');
  await refuseToPublishSecrets(context, project);
  const appId = (await context.ensureCloudApp(project.id)).detail.app.id;
  const workflow = publishWorkflowTemplate({
    appId,
    branch,
    cloudUrl: lastingAddress(auth.cloudUrl),
    app: project.template === 'mobile-expo',
    digest: await scriptDigest(auth.cloudUrl),
  });
  try {
    await cloud.setGit(appId, { repo, branch, auto_publish: true });
    await settings.update(project, { untoldRepository: undefined });
    await access.withTarget(project, (target) =>
      git.pushText(
        project.dir,
        { ...target, withKeys },
        publishWorkflowPath,
        workflow,
        'enable publish on push',
      ),
    );
  } catch (error) {
    await bestEffort(access.tellCloud(project));
    throw error;
  }
  return appText('git.autoOn', { branch });
}

/** Whoever builds from the repository takes all that is in it. */
async function refuseToPublishSecrets({ git }: LinkContext, project: ProjectRecord): Promise<void> {
  const isPlain = deploySettingsOf(project)?.framework === 'static';
  const secrets = await secretFiles(await collectPublishFiles(git, project.dir), isPlain);
  if (secrets.length > 0) throw new AppError('git.autoSecrets', { files: wordsOf(saidFiles(secrets)) });
}

export async function switchOff(context: LinkContext, project: ProjectRecord): Promise<string> {
  const { repo, branch } = await githubTarget(context, project);
  const appId = await context.access.appId(project);
  if (appId) await context.cloud.setGit(appId, { repo, branch, auto_publish: false });
  await removeWorkflow(context, project);
  return appText('git.autoOff');
}

/** Touches no other file, so it may run beside a turn. */
export async function removeWorkflow({ git, access }: LinkContext, project: ProjectRecord): Promise<void> {
  if (await git.commitRemoval(project.dir, publishWorkflowPath, 'disable publish on push'))
    await bestEffort(access.withTarget(project, (target) => git.pushCommitted(project.dir, target)));
}

async function githubTarget({ access, auth }: LinkContext, project: ProjectRecord) {
  const target = await access.target(project);
  const repo = githubSlug(target.url);
  if (!repo) throw new AppError('git.autoNeedGithub');
  if (!auth.isLoggedIn()) throw new AppError('git.autoNeedLogin');
  return { ...target, repo };
}

async function scriptDigest(cloudUrl: string): Promise<string> {
  const answer = await fetchWithTimeout(cloudUrl + publishScriptPath, {}, 30_000);
  if (!answer.ok) throw await cloudFailure(answer);
  return createHash('sha256')
    .update(await answer.bytes())
    .digest('hex');
}
