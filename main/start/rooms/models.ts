import { ModelChoices } from '../../agent/model-choices.ts';
import { loadModelCatalog, refreshModelCatalog } from '../../cloud/model-catalog.ts';
import type { Shell } from '../shell.ts';
import type { Account } from './account.ts';

/** The models as the cloud named them last time. */
export async function loadModels({ application }: Shell): Promise<ModelChoices> {
  const models = new ModelChoices();
  await loadModelCatalog(application.folders.userData, models);
  return models;
}

/** Asks the cloud for its models now and after every sign-in; the answered function asks again. */
export function followModels({ application }: Shell, { session, cloud }: Account, models: ModelChoices) {
  const refresh = () => refreshModelCatalog(application.folders.userData, () => cloud.models(), models);
  const refreshQuietly = () => {
    if (session.state().llmRoute === 'cloud') refresh().catch(() => {});
  };
  refreshQuietly();
  session.onChange(refreshQuietly);
  return refresh;
}
