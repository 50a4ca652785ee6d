import type { CloudClient } from '../../cloud/client.ts';
import { at, patch } from '../../cloud/endpoints/request.ts';

/** Tells the cloud not to submit a build by itself. Never fails, so nobody has to wait for it. */
export async function optOutAutoSubmit(
  cloud: Pick<CloudClient, 'request'>,
  appId: string,
  buildId: string,
): Promise<void> {
  await cloud
    .request(at`/api/apps/${appId}/builds/${buildId}`, patch({ auto_submit: null }))
    .catch((error: unknown) => console.warn(`[stores] The cloud may still submit build ${buildId}:`, error));
}
