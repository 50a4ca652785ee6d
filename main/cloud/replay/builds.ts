import { randomUUID } from 'node:crypto';
import { type Fields, listIn, recordIn, textIn } from './fields.ts';
import type { Routes } from './store.ts';

const buildTakesMs = 20_000;

export const fakeId = () => `replay-${randomUUID()}`;

/** The app's recorded list of builds, made when there is none. */
function buildList(routes: Routes, path: string): Fields[] {
  const answer = recordIn(routes, path) ?? {};
  routes[path] = answer;
  const builds = listIn(answer, 'builds');
  answer.builds = builds;
  return builds;
}

export function fakeBuild(
  routes: Routes,
  appPath: string,
  body: Fields,
  kind: 'build' | 'update',
  now = Date.now(),
): Fields {
  const meta = recordIn(body, 'meta');
  const platform = textIn(meta, 'platform') === 'ios' ? 'ios' : 'android';
  const profile = textIn(meta, 'profile');
  const builds = buildList(routes, `${appPath}/publish-builds`);
  const ofPlatform = builds.filter((build) => build.platform === platform);
  const template =
    (profile && ofPlatform.find((build) => build.profile === profile)) || ofPlatform[0] || builds[0];
  const at = new Date(now).toISOString();
  const build: Fields = {
    ...template,
    id: fakeId(),
    platform,
    kind,
    status: 'queued',
    ...(profile && { profile }),
    version_name: meta?.version_name ?? template?.version_name ?? null,
    created_at: at,
    updated_at: at,
    finished_at: null,
    error: null,
    eas_build_id: null,
    artifact_url: null,
    build_page_url: null,
    failure_summary: null,
    failure_plain: null,
    failure_fix_hint: null,
  };
  builds.unshift(build);
  buildList(routes, `${appPath}/builds`).unshift({ ...build });
  return { build, version: { id: fakeId(), seq: 0 } };
}

/** Imitated builds are ready after 20 seconds. */
export function settleReplayBuilds(routes: Routes, appPath: string, now = Date.now()): void {
  const at = new Date(now).toISOString();
  for (const path of [`${appPath}/publish-builds`, `${appPath}/builds`]) {
    for (const build of listIn(recordIn(routes, path), 'builds')) {
      if (build.status !== 'queued' || now - Date.parse(textIn(build, 'created_at')) < buildTakesMs) continue;
      Object.assign(build, { status: 'ready', finished_at: at, updated_at: at });
    }
  }
}
