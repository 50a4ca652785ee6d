/*
 * Serves the routes that start, list, read, cancel and delete an app's builds and updates.
 * Starting one checks the order, reads the uploaded project and stores a record whose outcome is
 * settled at once. Progress isn't stored: each answer works out the status from the record and the
 * cloud's clock, so the outcome shows only when the build's time is over. Builds and version
 * counters live together in the app's release.
 */
import { randomUUID } from 'node:crypto';
import { asObject, type JsonObject } from '../../../shared/as-object.ts';
import type { CloudBuild } from '../../../shared/records/publishing/cloud-app.ts';
import type { StoredApp } from '../apps.ts';
import type { Cloud } from '../cloud.ts';
import { notFound, Refusal, type Routes, textOf } from '../http/router.ts';
import { upToDate } from '../stores/catch-up.ts';
import { buildPages } from './build-pages.ts';
import { buildAt, buildStatus, isRunning } from './progress.ts';
import { type ProjectFacts, readProject, stackFiles } from './read-project.ts';
import type { StoredBuild } from './releases.ts';

/** Builds that read the uploaded project and take their time, but compile nothing. */
export function builds(cloud: Cloud): Routes {
  const { releases } = cloud;
  const { owned, shared } = upToDate(cloud);
  const told = (stored: StoredApp, build: StoredBuild) =>
    buildAt(build, cloud.now(), buildPages(cloud, stored));
  const find = ({ app }: StoredApp, id?: string) => {
    const build = releases.of(app.id).builds.find((one) => one.id === id);
    if (!build) throw notFound();
    return build;
  };

  // ownKey makes an Android order need a stored key; iOS orders pass without one. The key is
  // checked before the upload is read, and usage is counted only after the build is stored, so a
  // refused order counts nothing.
  const start = (kind: CloudBuild['kind'], ownKey = false) =>
    owned(async ({ body }, stored, user) => {
      const meta = asObject(body.meta) ?? {};
      const order = orderOf(meta);
      if (ownKey && order.platform === 'android' && !releases.of(stored.app.id).keystore)
        throw new Refusal(409, texts.keystore, { code: 'android_keystore_missing' });
      const facts = await readProject(cloud, stored.app.id, body.upload_id, order);
      const build = addBuild(cloud, stored.app.id, { kind, ...order }, meta, facts);
      cloud.usage.count('build', user.id);
      return { build: told(stored, build) };
    });

  const list = shared((_call, stored) => ({
    builds: releases.of(stored.app.id).builds.map((build) => told(stored, build)),
  }));

  return {
    'POST /api/apps/:appId/builds': start('build'),
    'POST /api/apps/:appId/updates': start('update'),
    'POST /api/apps/:appId/publish-builds': start('build', true),
    'GET /api/apps/:appId/builds': list,
    'GET /api/apps/:appId/publish-builds': list,
    'GET /api/apps/:appId/builds/:id': shared(({ params }, stored) => ({
      build: told(stored, find(stored, params.id)),
    })),
    'DELETE /api/apps/:appId/builds/:id': owned(({ params }, stored) => {
      const build = find(stored, params.id);
      return releases.change(stored.app.id, (release) => {
        // Deleting a running build only cancels it and keeps it in the list. A second call finds
        // it no longer running and removes it.
        if (isRunning(build, cloud.now())) {
          build.canceledAt = cloud.now();
          return { deleted: false, build: told(stored, build) };
        }
        // Removal compares object identity, so build has to be the stored object itself, not a
        // copy.
        release.builds = release.builds.filter((one) => one !== build);
        return { deleted: true };
      });
    }),
    'PATCH /api/apps/:appId/builds/:id': owned(({ params, body }, stored) => {
      const build = find(stored, params.id);
      // Only an explicit null withdraws the automatic submission; other values change nothing.
      if (body.auto_submit === null) releases.change(stored.app.id, () => delete build.autoSubmit);
    }),
  };
}

/**
 * Platform and profile have no default, so leaving either out is refused with 400, while a missing
 * stack counts as 'expo'.
 */
function orderOf(meta: JsonObject) {
  const platform = (['ios', 'android'] as const).find((one) => one === meta.platform);
  const profile = (['preview', 'production'] as const).find((one) => one === meta.profile);
  const stack = textOf(meta.stack) || 'expo';
  if (!platform || !profile || !stackFiles.has(stack)) throw new Refusal(400, texts.order);
  return { platform, profile, stack, projectDir: textOf(meta.project_dir) };
}

function addBuild(
  cloud: Cloud,
  appId: string,
  { kind, platform, profile }: Pick<StoredBuild, 'kind' | 'platform' | 'profile'>,
  meta: JsonObject,
  facts: ProjectFacts,
): StoredBuild {
  const at = cloud.now();
  const failure = facts.fault
    ? { error: facts.fault, failure_summary: facts.fault }
    : (cloud.settings.buildFailure ?? undefined);
  return cloud.releases.change(appId, (release) => {
    // New builds are put in front, so this finds the latest ready full build for the same platform
    // and profile, the one an update has to fit.
    const installed = release.builds.find(
      (one) =>
        one.kind === 'build' &&
        one.platform === platform &&
        one.profile === profile &&
        buildStatus(one, at) === 'ready',
    );
    // With no ready build the left side is undefined, so an update that has a fingerprint ends as
    // needs_build.
    const outgrown = kind === 'update' && installed?.fingerprint !== facts.fingerprint;
    const last = release.lastVersionCode[platform] ?? 0;
    // With last at 7 and no min_version_code, Number gives NaN, || turns it into 0 and the next
    // code is 8; a minimum of 20.9 gives 20. Only full builds move the counter.
    const next = Math.max(last + 1, Math.trunc(Number(meta.min_version_code)) || 0);
    if (kind === 'build') release.lastVersionCode[platform] = next;
    // A failure outranks a fingerprint mismatch, and a fault in the project outranks the failure
    // set for the whole cloud. An update takes the code of the build it fits, or the last one
    // given out when there is none.
    const build: StoredBuild = {
      id: randomUUID(),
      at,
      takesMs: cloud.settings.buildMs,
      kind,
      platform,
      profile,
      versionName: textOf(meta.version_name) || facts.version,
      versionCode: kind === 'build' ? next : (installed?.versionCode ?? last),
      identifier: textOf(meta.android_package) || facts.identifier,
      fingerprint: facts.fingerprint,
      files: facts.files,
      outcome: failure ? 'failed' : outgrown ? 'needs_build' : 'ready',
      failure,
      autoSubmit: platform === 'ios' && meta.auto_submit === 'testflight' ? 'testflight' : undefined,
    };
    release.builds.unshift(build);
    return build;
  });
}

const texts = {
  order: {
    zh: '不认识这种打包方式',
    en: "This kind of build isn't known",
    id: 'Jenis build ini tidak dikenal',
  },
  keystore: {
    zh: '还没有安卓签名密钥，先上传或生成一个',
    en: 'There is no Android signing key yet. Upload or generate one first',
    id: 'Belum ada kunci penandatanganan Android. Unggah atau buat dulu',
  },
};
