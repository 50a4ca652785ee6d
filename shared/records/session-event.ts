import type { Locale } from '../messages/languages.ts';
import type { ChatMessage, CheckKind, ProductScope } from './chat-message.ts';
import type { PreviewState } from './preview-state.ts';
import type { WebFramework } from './product-code.ts';

/** What the window hears about a project while something happens to it. */
export interface SessionEvent {
  /** The project, the product for `product_scope`, or `new` for a project that is only being made. */
  projectId: string;
  event: TurnEvent | ProjectEvent;
}

/** A step of one turn of the agent. */
export type TurnEvent = { turnId: string } & TurnStep;

/** How the model ended its last answer, unless the turn failed or was stopped. `tool-calls`: it had more to do. */
export type FinishReason =
  'stop' | 'tool-calls' | 'length' | 'content-filter' | 'other' | 'unknown' | 'error' | 'aborted';

export type TurnStep =
  | { type: 'turn_start' }
  | PreviewEvent
  | { type: 'compacted' }
  | { type: 'error'; message: string }
  /** Images are put into words for a model that can't see them. */
  | { type: 'describing'; count: number }
  | { type: 'text'; delta: string }
  | { type: 'reasoning'; delta: string }
  | { type: 'tool_call'; callId: string; name: string; input: unknown }
  | { type: 'tool_result'; callId: string; name: string; ok: boolean; output: unknown }
  | { type: 'usage'; inputTokens: number; outputTokens: number; cachedInputTokens: number; model: string }
  /** These messages of the person reached the running turn. */
  | { type: 'steer'; ids: string[] }
  /** The model has said its last word for now, and the checks begin. */
  | { type: 'checking' }
  | VerifyStep
  /** A stronger model takes over the repair. */
  | { type: 'escalate'; model: string }
  | { type: 'screenshot'; dataUrl: string }
  /** The code review that ran beside the turn; may come after `turn_end`. */
  | { type: 'review_async'; outcome: 'done' | 'failed' | 'cancelled'; issues: number; ms: number }
  | { type: 'turn_metrics'; metrics: TurnClockMetrics }
  | { type: 'turn_end'; finishReason: FinishReason };

/** The project's development server has changed; outside a turn too. */
export type PreviewEvent = { type: 'preview' } & Pick<
  PreviewState,
  'status' | 'url' | 'lanUrl' | 'apiUrl' | 'failure'
>;

export interface VerifyStep {
  type: 'verify';
  /** The type check when absent. */
  kind?: Exclude<CheckKind, 'typecheck'>;
  ok: boolean;
  attempt: number;
  output: string;
  count?: number;
  /** Pages opened, for the preview. */
  pages?: number;
}

export type TurnScenario = 'create' | 'change' | 'fix' | 'ask';
export type ReviewMode = 'async' | 'sync' | 'off';

/** Where a turn's time went, in milliseconds. */
export interface TurnClockMetrics {
  gates: Partial<Record<CheckKind | 'repair', number>>;
  toolMs: number;
  modelMs: number;
  llmErrors?: number;
  llmTimeouts?: number;
  repairTimeout?: true;
  /** Tests that can't run on this computer. */
  testsSkippedEnv?: number;
  scenario?: TurnScenario;
  reviewMode?: ReviewMode;
  reviewTimeout?: true;
}

/** What happens to a project outside the agent's own steps. */
export type ProjectEvent =
  | PreviewEvent
  | { type: 'scaffold_log'; line: string }
  | { type: 'create_progress'; stage: 'prepare' | 'template' | 'install' }
  | ({ type: 'restore_progress' } & RestoreStage)
  | { type: 'product_scope'; scope: ProductScope }
  | SecretsSaved
  | { type: 'renamed'; name: string; projectId: string }
  | { type: 'languages'; languages: Locale[]; defaultLanguage: Locale }
  | { type: 'system_note'; message: ChatMessage }
  /** The person has saved a file from the preview's page. Without a folder it didn't arrive. */
  | { type: 'downloaded'; name: string; folder?: string }
  /** The preview's page has led to what only the person's own browser can do from the beginning. */
  | { type: 'only_in_browser' }
  | { type: 'apple_bind' };

export type RestoreStage =
  | { stage: 'clone' | 'unpack' | 'install' }
  | { stage: 'detect'; framework: WebFramework }
  /** In bytes. */
  | { stage: 'download'; got: number; total?: number };

/** Secrets typed into the chat went to the environment variables instead of to the model. */
export interface SecretsSaved {
  type: 'secrets_saved';
  /** The message with placeholders in their stead. */
  text: string;
  names: string[];
  /** The cloud app has them too. */
  cloud: boolean;
  provider?: string;
}
