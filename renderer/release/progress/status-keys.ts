import type {
  CloudBuild,
  CloudSubmission,
  SubmitTrack,
} from '../../../shared/records/publishing/cloud-app.ts';

export const buildStatusKeys = {
  queued: 'build.queued',
  submitted: 'build.submitted',
  building: 'build.building',
  ready: 'build.ready',
  failed: 'build.failed',
  canceled: 'common.canceled',
  needs_build: 'build.needsBuild',
} as const satisfies Record<CloudBuild['status'], string>;

export const submitStatusKeys = {
  queued: 'submit.queued',
  submitted: 'submit.submitted',
  processing: 'submit.processing',
  done: 'submit.done',
  failed: 'submit.failed',
  canceled: 'common.canceled',
} as const satisfies Record<CloudSubmission['status'], string>;

export const trackKeys = {
  internal: 'submit.trackInternal',
  closed: 'submit.trackClosed',
  production: 'submit.trackProduction',
  testflight: 'submit.trackTestflight',
} as const satisfies Record<SubmitTrack, string>;

/** An app's server on its way online. */
export const backendPhaseKeys = {
  packing: 'build.backendPacking',
  uploading: 'build.backendUploadingPlain',
  queued: 'build.backendQueued',
  building: 'build.backendBuilding',
  ready: 'build.backendReady',
  failed: 'build.backendFailed',
  canceled: 'common.canceled',
} as const;
