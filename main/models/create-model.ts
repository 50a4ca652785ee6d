import { createDeepSeek } from '@ai-sdk/deepseek';
import { defaultModelId } from './catalogue.ts';
import { withToolCallRecovery } from './guards/tool-call-recovery.ts';
import type { Model } from './model.ts';
import type { Route } from './routes.ts';

export interface ModelOptions extends Route {
  vendor: string;
  modelId?: string;
}

/** The cloud serves the models of other vendors through the same interface. */
export function createModel({ vendor, modelId = defaultModelId(), ...route }: ModelOptions): Model {
  if (vendor !== 'deepseek') throw new Error(`unsupported vendor: ${vendor}`);
  return withToolCallRecovery(createDeepSeek(route)(modelId));
}
