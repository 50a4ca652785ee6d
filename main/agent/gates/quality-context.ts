import type { TokenUsage, TurnCheck } from '../../../shared/records/chat-message.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { TurnEvent, VerifyStep } from '../../../shared/records/session-event.ts';
import { tailText } from '../../../shared/text/cut-text.ts';
import type { Git } from '../../git/git.ts';
import type { Model } from '../../models/model.ts';
import { getQualitySettings, type TurnPlan } from '../../models/quality-settings.ts';
import type { InspectPage } from '../../preview/pages/inspection.ts';
import type { AgentPreview } from '../tools/options.ts';
import type { CrawlResult, TypecheckResult } from './results.ts';
import type { TurnClock } from './turn-clock.ts';

/** The project that the gates look at. */
export interface GateProject {
  projectDir: string;
  template: ProjectRecord['template'];
  /** For child processes. */
  env?: NodeJS.ProcessEnv;
  git: Pick<Git, 'listUncommittedFiles' | 'textsAtHead'>;
}

export interface ReviewContext {
  /** The person's own words. */
  request: string;
  model: Model;
  reviewModel?: Model;
  reviewSystem: string;
}

/** Everything the checks of one turn work with. */
export interface QualityContext extends GateProject, ReviewContext {
  turnId: string;
  plan: TurnPlan;
  /** What earlier turns have left broken is looked at again, changed or not. */
  failed: readonly TurnCheck[];
  /** The review adds to it. */
  usage: TokenUsage;
  signal: AbortSignal;
  emit(event: TurnEvent): void;
  clock: TurnClock;
  /** Nothing where none can run, as for every gate. */
  typecheck(signal: AbortSignal): Promise<TypecheckResult | undefined>;
  /** Gives the text to the model; false when it failed, was stopped or ran into the deadline. */
  repair(content: string, attempt: number, escalate: boolean): Promise<boolean>;
  /** How often a check is run at most; between two runs lies one repair. */
  maxAttempts: number;
  /** No repair begins after this time. */
  deadline: number;
  preview: AgentPreview;
  inspector?: InspectPage;
  mobile: boolean;
  game: boolean;
  crawl(): Promise<CrawlResult>;
}

export function gateEnabled(gate: 'hygiene' | 'tests' | 'review', plan?: TurnPlan): boolean {
  return getQualitySettings()[gate] !== false && plan?.[gate] !== false;
}

export function emitVerify(context: QualityContext, step: Omit<VerifyStep, 'type'>): void {
  context.emit({ type: 'verify', turnId: context.turnId, ...step, output: tailText(step.output, 3000) });
}
