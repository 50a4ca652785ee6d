import { asObject } from '../../shared/as-object.ts';
import type { ReviewMode, TurnScenario } from '../../shared/records/session-event.ts';
import type { ReasoningEffort } from './model.ts';

/** How a turn of one scenario is run and checked. */
export interface TurnPlan {
  tools: 'all' | 'read';
  review: ReviewMode;
  /** Of the review inside the quality loop. */
  reviewTimeoutMs: number;
  typecheck: boolean;
  hygiene: boolean;
  tests: boolean;
  preview: boolean;
  acceptance: boolean;
  /** From the start of the checks until no repair begins any more. */
  repairBudgetMs: number;
  model?: string;
  effort?: ReasoningEffort;
}

/** What the cloud decides about turns. A gate runs unless its setting is false. */
export interface QualitySettings {
  llmCallTimeoutMs?: number;
  reviewCallTimeoutMs?: number;
  /** Fewer changed lines get no review. */
  reviewMinLines?: number;
  repairBudgetMs?: number;
  scenarios?: Partial<Record<TurnScenario, Partial<TurnPlan>>>;
  review?: boolean;
  hygiene?: boolean;
  tests?: boolean;
  clickSmoke?: boolean;
  /** By the beginning of the main model's id. */
  reviewModels?: Record<string, string>;
  /** Likewise; null for no stronger model. */
  escalateModels?: Record<string, string | null>;
}

let settings: QualitySettings = {};

export const getQualitySettings = (): QualitySettings => settings;

export function setQualitySettings(quality: unknown): void {
  settings = asObject(quality) ?? {};
}
