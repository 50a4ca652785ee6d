import type { Cloud } from '../cloud.ts';
import type { Routes } from '../http/router.ts';
import { builds } from './builds.ts';
import { keystore } from './keystore.ts';
import { installPages } from './pages.ts';
import { queues } from './queues.ts';

export const buildRoutes = (cloud: Cloud, options: { controls: boolean }): Routes => ({
  ...builds(cloud),
  ...keystore(cloud),
  ...installPages(cloud),
  ...queues(cloud, options),
});
