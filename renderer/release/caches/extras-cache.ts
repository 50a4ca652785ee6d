import { fieldOf } from '../../../shared/as-object.ts';
import type { CloudSubmission } from '../../../shared/records/publishing/cloud-app.ts';
import type { PublishExtras } from '../../../shared/release/publish-extras.ts';
import { makeProjectCache } from './project-cache.ts';

const isExtras = (stored: unknown): stored is PublishExtras =>
  Array.isArray(fieldOf(stored, 'subs')) && fieldOf(stored, 'loaded') === true;

export const extrasCache = makeProjectCache('tova.pubExtras', isExtras);

export const isTestflightProcessing = ({ status, platform, testflight }: CloudSubmission): boolean =>
  status === 'done' &&
  platform === 'ios' &&
  (testflight?.stage === 'processing' || testflight?.stage === 'review');
