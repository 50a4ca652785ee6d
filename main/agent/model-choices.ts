import type { ModelSettings } from '../cloud/model-catalog.ts';

/** What the cloud's catalogue decides about models, until the next one arrives. */
export class ModelChoices implements ModelSettings {
  defaultModelId = 'deepseek-flash';
  visionModels: readonly string[] = [];
  quality: Readonly<Record<string, unknown>> = {};

  setDefaultModelId(id: string): void {
    this.defaultModelId = id;
  }
  setVisionModels(ids: string[]): void {
    this.visionModels = ids;
  }
  setQualitySettings(quality: object): void {
    this.quality = { ...quality };
  }
}
