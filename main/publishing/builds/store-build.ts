import type { StorePlatform } from '../../../shared/records/product-code.ts';
import type { BuildOutcome } from '../../../shared/records/publishing/publishing.ts';
import { uploadProject } from '../archive/upload-project.ts';
import { resolveIdleTarget } from '../board/idle-target.ts';
import type { PublishingParts } from '../board/parts.ts';
import { PublishError, publishText } from '../errors.ts';
import { type PublishTarget, resolvePublishTarget } from '../publish-target.ts';
import { syncPublishRepo } from '../repository/sync-publish-repo.ts';
import { recordBuildCommit } from '../state/publish-state.ts';
import { requireOwner, startAppBuild } from './app-builds.ts';
import { buildMeta } from './build-meta.ts';
import { PreflightError } from './preflight.ts';

export interface StoreBuildOptions {
  autoSubmit?: 'testflight';
}

/** Begins a build for a store from the newest code. What the person can put right is answered, not thrown. */
export async function buildForStore(
  parts: PublishingParts,
  projectId: string,
  platform: StorePlatform,
  { autoSubmit }: StoreBuildOptions = {},
): Promise<BuildOutcome> {
  const target = await resolvePublishTarget(parts.projects, projectId);
  await requireOwner(parts, projectId);
  const options = platform === 'ios' ? { autoSubmit } : {};
  if (platform === 'ios') await parts.hooks.ensureCapabilities?.(target);
  return target.source.tova
    ? buildOwn(parts, target, platform, options)
    : buildStaged(parts, projectId, platform, options);
}

async function buildOwn(
  parts: PublishingParts,
  { project }: PublishTarget,
  platform: StorePlatform,
  options: StoreBuildOptions,
): Promise<BuildOutcome> {
  const pulled = project.git && (await parts.pullLinked(project));
  const refusal = pulled?.ok === false ? pulled : undefined;
  if (refusal?.code === 'busy') throw new PublishError('pubw.err.busy');
  if (refusal?.code === 'conflict') {
    const message = publishText('pubb.syncConflict');
    return { ok: false, code: 'sync_failed', message, needToken: false, conflict: refusal.files };
  }
  try {
    const wish = { ...options, platform, profile: 'production', force: true } as const;
    return { ok: true, build: await startAppBuild(parts, project.id, wish) };
  } catch (error) {
    if (!(error instanceof PreflightError)) throw error;
    return { ok: false, code: 'preflight_failed', message: error.message, detail: error.detail };
  }
}

async function buildStaged(
  parts: PublishingParts,
  projectId: string,
  platform: StorePlatform,
  { autoSubmit }: StoreBuildOptions,
): Promise<BuildOutcome> {
  const sync = await syncPublishRepo(parts, (await resolveIdleTarget(parts, projectId)).project);
  const { status, error: message = '', needToken = false, conflict, head, pulled } = sync;
  if (status === 'failed') return { ok: false, code: 'sync_failed', message, needToken, conflict };

  // New code may have brought a new version.
  const { project, source } = await resolvePublishTarget(parts.projects, projectId);
  const meta = buildMeta(source, platform, head?.sha);
  if (!meta) throw new PublishError('pubc.cannotBuild');
  const appId = (await parts.ensureCloudApp(projectId)).detail.app.id;
  const { uploadId } = await uploadProject(parts, project, appId, undefined, source.appRoot);
  const started = await parts.client.startBuild(appId, uploadId, { ...meta, auto_submit: autoSubmit });
  if (!started.ok) return started;
  parts.cloudChanged(projectId);
  await recordBuildCommit(project, started.build.id, head);
  return { ...started, pulled };
}
