import { defaultCloudUrl } from '../../shared/cloud-address.ts';

/** Where the cloud is, without a last slash. */
export const cloudBaseUrl = (env: NodeJS.ProcessEnv = process.env): string =>
  (env.VELMORA_CLOUD_URL || defaultCloudUrl).replace(/\/$/, '');
