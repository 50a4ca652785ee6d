import type { CloudClient } from '../../cloud/client.ts';

/** Tells the cloud not to submit a build by itself. Never fails, so nobody has to wait for it. */
export async function optOutAutoSubmit(
  cloud: Pick<CloudClient, 'keepFromSubmitting'>,
  appId: string,
  buildId: string,
): Promise<void> {
  await cloud
    .keepFromSubmitting(appId, buildId)
    .catch((error: unknown) => console.warn(`[stores] The cloud may still submit build ${buildId}:`, error));
}
