import type { StoredApp } from '../../apps.ts';
import type { Release } from '../../builds/releases.ts';
import type { Cloud } from '../../cloud.ts';
import type { AppStoreRecord } from './app-store-record.ts';

export const appStoreOf = (release: Release): AppStoreRecord =>
  release.appStore ?? { reviews: [], attachments: [] };

export const changeAppStore = <R>(cloud: Cloud, { app }: StoredApp, edit: (record: AppStoreRecord) => R): R =>
  cloud.releases.change(app.id, (release) => {
    release.appStore = appStoreOf(release);
    return edit(release.appStore);
  });
