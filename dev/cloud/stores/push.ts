/*
 * Answers an app's questions about push notifications: a signing key, the backend that is to
 * receive it, and the iOS capabilities its bundle still lacks. Work that would take a platform
 * time goes through `unfinished`, which reports it as pending until the configured time has
 * passed, so a client repeats the same request until another status comes back. Apps on the user's
 * own Apple account are told to do the step by hand. Public keys and backends go into records
 * below the cloud's folder, while the waiting times live in memory.
 */
import { createHash, randomBytes } from 'node:crypto';
import { textsOf } from '../../../common/formats/json-shape.ts';
import { portalCapabilities } from '../../../shared/records/publishing/portal-capabilities.ts';
import { ownApps } from '../../hosts/backends.ts';
import { bundleCapabilities, hostedPushKeys, hostedTeamId } from '../../stores/apple/shared-records.ts';
import { makeP8Pair, team } from '../../stores/apple/team.ts';
import type { StoredApp } from '../apps.ts';
import type { Cloud } from '../cloud.ts';
import { type Routes, type Said, textOf } from '../http/router.ts';
import { appleAccountOf } from './app-store/apple-account.ts';

/** Push keys, their way to a backend, and capabilities. No private key is kept, so each one handed out is new. */
export function pushRoutes(cloud: Cloud): Routes {
  const { owned } = cloud.apps;
  const keys = hostedPushKeys(cloud.folder);
  const backends = ownApps(cloud.folder);
  // When each task was first asked about. A restart empties this, and a task that was pending then
  // waits its full time again.
  const askedAt = new Map<string, number>();

  const usesOwnAccount = (stored: StoredApp) => appleAccountOf(cloud, stored)?.mine === true;

  /** What the platform does for an app takes a while from the first question on; `undefined` once it is done. */
  function unfinished(task: string) {
    const { storeTaskMs, storeTaskFailure } = cloud.settings;
    // The first question starts the clock. With `storeTaskMs` at 3000 and a first question at
    // 10000, answers are pending until 13000; at 0 the first question already finishes the task.
    const since = askedAt.get(task) ?? cloud.now();
    askedAt.set(task, since);
    if (cloud.now() < since + storeTaskMs) return { status: 'pending' };
    // Forgetting the task lets a later request begin anew, also after a failure.
    askedAt.delete(task);
    return storeTaskFailure ? { status: 'failed', error: storeTaskFailure } : undefined;
  }

  async function newKey() {
    const id = randomBytes(5).toString('hex').toUpperCase();
    const { publicKey, privateKey } = makeP8Pair();
    keys.change((all) => all.keys.push({ id, name: 'Push', use: 'push', publicKey }));
    // Waits until the public half is saved, so a private key is handed out only once its record
    // exists.
    await keys.saved();
    return { keyId: id, teamId: hostedTeamId, p8: privateKey };
  }

  return {
    'POST /api/apps/:appId/push-key': owned(async ({ body }, stored) => {
      // The request brings a key of its own, so none is made.
      if (body.p8) return {};
      // Whatever team the account was bound with, the portal's stand-in has only this one.
      if (usesOwnAccount(stored)) return { status: 'manual', teamId: team.id };
      // `newKey` runs only when `unfinished` gives undefined; a pending or failed answer creates
      // no key.
      return unfinished(`key ${stored.app.id}`) ?? { status: 'ready', key: await newKey() };
    }),
    'POST /api/apps/:appId/backend-env': owned(async ({ body, locale }, { app }) => {
      if (cloud.settings.managesBackends)
        return unfinished(`backend ${app.id}`) ?? { status: 'done', service: managedService[locale] };
      backends.change(({ apps }) => {
        apps[app.id] = { repo: textOf(body.repo) || undefined, variable: textOf(body.p8Name) };
      });
      await backends.saved();
      return { status: 'own' };
    }),
    'POST /api/apps/:appId/ios-caps': owned(({ body }, stored) => {
      // The row's id is the first 10 hex digits of the bundle id's SHA-256, so the same bundle id
      // leads to the same row each time.
      const bundleRowId = createHash('sha256').update(textOf(body.bundle_id)).digest('hex').slice(0, 10);
      const enabled = bundleCapabilities(cloud.folder).value.rows[bundleRowId] ?? [];
      const missing = portalCapabilities
        .filter(({ type }) => textsOf(body.caps).includes(type) && !enabled.includes(type))
        .map(({ type, label }) => ({ type, label }));
      // Capabilities are reported as missing only for an app on the user's own account; any other
      // gets `ok` whatever its row says.
      if (!usesOwnAccount(stored) || missing.length === 0) return { status: 'ok', missing: [] };
      return { status: 'manual', missing, bundleRowId, teamId: team.id };
    }),
  };
}

const managedService: Said = {
  zh: '本机模拟（没有真后台）',
  en: 'Local stand-in (no real backend)',
  id: 'Tiruan lokal (bukan backend asli)',
};
