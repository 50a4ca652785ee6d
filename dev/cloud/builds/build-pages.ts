import type { StoredApp } from '../apps.ts';
import type { Cloud } from '../cloud.ts';

/** The address below which an app's builds have their pages. */
export const buildPages = (cloud: Cloud, { app }: StoredApp): string =>
  `${cloud.address}/i/${app.slug}/builds`;
