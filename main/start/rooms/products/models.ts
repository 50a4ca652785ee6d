import { loadModelCatalog, refreshModelCatalog } from '../../../cloud/model-catalog.ts';
import { setDefaultModelId, setVisionModels } from '../../../models/catalogue.ts';
import { setQualitySettings } from '../../../models/quality-settings.ts';
import type { Shell } from '../../shell.ts';
import type { Account } from '../account.ts';

const catalogue = { setDefaultModelId, setVisionModels, setQualitySettings };

/** The models as the cloud named them last time. */
export function loadModels({ application }: Shell): Promise<void> {
  return loadModelCatalog(application.folders.userData, catalogue);
}

/** Asks the cloud for its models now and after every sign-in; the answered function asks again. */
export function followModels({ application }: Shell, { account: { session, cloud } }: { account: Account }) {
  const refresh = () => refreshModelCatalog(application.folders.userData, () => cloud.models(), catalogue);
  const refreshQuietly = () => {
    if (session.state().llmRoute === 'cloud') refresh().catch(() => {});
  };
  refreshQuietly();
  session.onChange(refreshQuietly);
  return refresh;
}
