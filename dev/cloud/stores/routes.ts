import type { Cloud } from '../cloud.ts';
import type { Routes } from '../router.ts';
import { billing } from './billing.ts';
import { releaseDraft } from './release-draft.ts';
import { submissions } from './submissions.ts';
import { testers } from './testers.ts';

export const storeRoutes = (cloud: Cloud): Routes => ({
  ...submissions(cloud),
  ...testers(cloud),
  ...billing(cloud),
  ...releaseDraft(cloud),
});
