import { AppError } from '../operations/errors.ts';
import type { PublishContext } from './context.ts';

/** The cloud app that a product's builds and its work in the stores belong to. It is never made here. */
export async function appStoreId(
  { boundAppId }: Pick<PublishContext, 'boundAppId'>,
  projectId: string,
): Promise<string> {
  const appId = await boundAppId(projectId);
  if (!appId) throw new AppError('cloud.notBound');
  return appId;
}
