import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { ReviewRejection } from '../../../shared/bridge/areas/release/app-store.ts';

/** Recorded answers of one app by request path. */
export type Routes = Record<string, unknown> & { __rejection?: ReviewRejection };

/** Recordings of real products, for demonstrations that touch none of them. */
export interface ReplayStore {
  dir: string;
  /** By the app's id. Imitated changes are made here and never written back. */
  apps: Map<string, Routes>;
}

/** Uploads to this address are not sent. */
export const replayUploadUrl = 'replay://local';

/** Only development builds replay, and only when `TOVA_REPLAY_DIR` names a folder of recordings. */
export function loadReplayStore(packaged: boolean, env = process.env): ReplayStore | null {
  const dir = env.TOVA_REPLAY_DIR;
  if (packaged || !dir || !existsSync(dir)) return null;
  const apps = new Map<string, Routes>();
  for (const appId of readdirSync(dir)) {
    const file = join(dir, appId, 'routes.json');
    if (existsSync(file)) apps.set(appId, JSON.parse(readFileSync(file, 'utf8')));
  }
  return apps.size > 0 ? { dir, apps } : null;
}

/** The recorded rejection by App Store review, for the app with this App Store id. */
export function replayRejection(store: ReplayStore | null, ascAppId: string): ReviewRejection | undefined {
  const routes = [...(store?.apps.values() ?? [])].find((one) => one.__ascAppId === ascAppId);
  return routes?.__rejection;
}
