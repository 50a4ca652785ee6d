import { pollUntil } from '../../../../common/waiting/poll-until.ts';
import { cloud as cloudRequests } from '../../../../shared/bridge/areas/cloud.ts';
import type { ProjectRecord } from '../../../../shared/records/project.ts';
import { isBuildRunning } from '../../../../shared/release/builds.ts';
import { cutText, tailText } from '../../../../shared/text/cut-text.ts';
import { hasDatabaseUrl } from '../../../projects/running/server-env.ts';
import { buildMobile } from '../../../publishing/builds/build-mobile.ts';
import { publishWeb } from '../../../publishing/website/publish-web.ts';
import type { TellProgress } from '../../../publishing/work-in-flight.ts';
import type { Run } from '../run.ts';
import {
  createWebsiteOrApp,
  logText,
  quoted,
  send,
  shaOf,
  showProject,
  signIn,
  toolsOf,
  withoutCloudPath,
} from '../steps.ts';

const usualPrompt = '把首页标题改成「发布冒烟」,其它不动,不用启动预览';

/** A new website goes live and gets a database, or a new app is built. */
export async function publish(run: Run): Promise<void> {
  const { rooms, env, log } = run;
  await signIn(run);
  const project = await createWebsiteOrApp(run, '发布冒烟');
  const reply = await send(run, project, env.VELMORA_SMOKE_PUBLISH_PROMPT || usualPrompt);
  log('reply', quoted(reply.text, 120), 'tools', toolsOf(reply), 'sha', shaOf(reply));
  const { app } = (await rooms.ensureCloudApp(project.id)).detail;
  log('cloud app', app.id, app.slug, app.mode);
  const status = await (project.mode === 'app' ? buildApp : publishWebsite)(run, project, app.id);
  if (status !== 'ready') throw new Error(`it ended as ${status}`);
}

const logEvents =
  ({ log }: Run): TellProgress =>
  ({ phase, files, url, error }) =>
    log('event', JSON.stringify({ phase, files, url, error }));

async function buildApp(run: Run, project: ProjectRecord, appId: string): Promise<string> {
  const { page, rooms, env, log } = run;
  const wish = { platform: 'android', profile: 'preview' } as const;
  let build = await buildMobile(rooms.publishing, project, appId, wish, logEvents(run), async () => {});
  log('build', build.id, build.status);
  const look = async () => {
    ({ build } = await rooms.cloud.getBuild(appId, build.id));
    log('poll', build.status, build.id, build.error ?? '');
    return !isBuildRunning(build) || undefined;
  };
  await pollUntil(look, { everyMs: 10_000, timeoutMs: 25 * 60_000 });
  log(
    'build result',
    build.status,
    cutText(withoutCloudPath(run, build.artifact_url ?? '-'), 70),
    build.error ?? '',
  );

  if (env.VELMORA_SMOKE_OUT) {
    await showProject(run, project);
    // The board shows only what is built for the stores.
    log('click build', (await page.click('manage')) && (await page.click('builds')));
    log('listed', await page.waitFor('listedBuild'));
    await page.capture(env.VELMORA_SMOKE_OUT);
    await logText(run, 'panel text', 'managePanel', 300);
  }
  return build.status;
}

async function publishWebsite(run: Run, project: ProjectRecord, appId: string): Promise<string> {
  const { page, rooms, env, log } = run;
  const deployment = await publishWeb(rooms.publishing, project, appId, logEvents(run));
  log('deployment', deployment.status, deployment.url ?? '-');
  const { app, deployments } = await rooms.cloud.getApp(appId);
  log('app status', app.status, 'url', app.published_url ?? '-', 'deployments', deployments.length);

  await addDatabase(run, project);
  const { by_kind, llm } = await rooms.registry.call(cloudRequests.cloudUsage);
  log('usage', JSON.stringify(by_kind), JSON.stringify(llm));

  if (env.VELMORA_SMOKE_OUT) {
    await showProject(run, project);
    // "Go live" would publish once more; the address also stands in the panel beside it.
    log('click publish', await page.click('manage'));
    log('address', await page.waitFor('liveAddress'));
    await page.capture(env.VELMORA_SMOKE_OUT);
    await logText(run, 'panel text', 'managePanel', 300);
  }
  return deployment.status;
}

async function addDatabase({ rooms, log }: Run, project: ProjectRecord): Promise<void> {
  const { database, env, local } = await rooms.registry.call(cloudRequests.cloudDbCreate, project.id);
  const { schemaError, ...facts } = local ?? {};
  const keys = env.map(({ key }) => key).join(',');
  log('db', database?.status, 'keys', keys, 'local', JSON.stringify(facts), tailText(schemaError ?? '', 400));
  log('prompt sees db', await hasDatabaseUrl(project.dir));
}
