import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { replaceFile } from '../../common/files/writing/replace-file.ts';
import { asJsonObject, textsOf } from '../../common/formats/json-shape.ts';
import { isJsonObject } from '../../shared/as-object.ts';
import type { ModelOption } from '../../shared/bridge/areas/cloud.ts';
import { appText } from '../settings/language.ts';
import type { CloudModels } from './endpoints/account.ts';

/** Where the agent keeps what the catalogue decides. */
export interface ModelSettings {
  setDefaultModelId(id: string): void;
  setVisionModels(ids: string[]): void;
  setQualitySettings(quality: object): void;
}

type Choices = Omit<CloudModels, 'models'>;

const cachePath = (userData: string) => join(userData, 'model-catalog.json');

/** What the catalogue leaves out stays as it is. */
function apply({ defaultModel, visionModels, quality }: Choices, settings: ModelSettings): void {
  if (defaultModel) settings.setDefaultModelId(defaultModel);
  if (visionModels?.length) settings.setVisionModels(visionModels);
  if (quality) settings.setQualitySettings(quality);
}

function asChoices(value: unknown): Choices {
  const { defaultModel, visionModels, quality } = asJsonObject(value);
  return {
    defaultModel: typeof defaultModel === 'string' ? defaultModel : undefined,
    visionModels: textsOf(visionModels),
    quality: isJsonObject(quality) ? quality : undefined,
  };
}

/** The choices of the last catalogue, for a start without the cloud. */
export async function loadModelCatalog(userData: string, settings: ModelSettings): Promise<void> {
  try {
    apply(asChoices(JSON.parse(await readFile(cachePath(userData), 'utf8'))), settings);
  } catch {
    // The built-in choices do until the cloud has answered.
  }
}

export async function refreshModelCatalog(
  userData: string,
  ask: () => Promise<CloudModels>,
  settings: ModelSettings,
): Promise<ModelOption[]> {
  const { models, defaultModel, visionModels, quality } = await ask();
  apply({ defaultModel, visionModels, quality }, settings);
  if (defaultModel || visionModels?.length || quality) {
    const text = JSON.stringify({ defaultModel, visionModels, quality });
    await replaceFile(cachePath(userData), text).catch((error: unknown) => {
      console.warn("[models] The catalogue couldn't be kept:", error);
    });
  }
  return models;
}

/** What is offered while the cloud's list can't be had. */
export function fallbackModels(hasLocalKey: boolean): ModelOption[] {
  const ownKey = hasLocalKey ? { available: true } : { available: false, reason: appText('llm.noKeyReason') };
  return [
    {
      id: 'deepseek-flash',
      label: 'DeepSeek Flash',
      hint: appText('llm.flashHint'),
      vendor: 'deepseek',
      ...ownKey,
    },
    {
      id: 'deepseek-v4-pro',
      label: 'DeepSeek Pro',
      hint: appText('llm.proHint'),
      vendor: 'deepseek',
      ...ownKey,
    },
    {
      id: 'glm-5.3',
      label: appText('llm.glmLabel'),
      hint: appText('llm.glmHint'),
      vendor: 'glm',
      available: false,
      reason: appText('llm.cloudOnly'),
    },
  ];
}
