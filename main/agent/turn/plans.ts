import type { ToolSet } from 'ai';
import { agentTool } from '../../../shared/agent-tools.ts';
import type { TurnCheck } from '../../../shared/records/chat-message.ts';
import type { ReviewMode, TurnScenario } from '../../../shared/records/session-event.ts';
import type { Model, NamedModel } from '../../models/model.ts';
import { getQualitySettings, type TurnPlan } from '../../models/quality-settings.ts';
import { wrapTools } from '../tools/wrap-tools.ts';

const thorough: TurnPlan = {
  tools: 'all',
  review: 'async',
  reviewTimeoutMs: 60_000,
  typecheck: true,
  hygiene: true,
  tests: true,
  preview: true,
  acceptance: true,
  repairBudgetMs: 480_000,
};

const quick: TurnPlan = { ...thorough, review: 'off', hygiene: false, acceptance: false };

export const turnPlans: Record<TurnScenario, TurnPlan> = {
  create: thorough,
  change: { ...thorough, review: 'sync', repairBudgetMs: 240_000 },
  fix: { ...quick, repairBudgetMs: 360_000 },
  ask: { ...quick, tools: 'read', typecheck: false, tests: false, preview: false, repairBudgetMs: 0 },
};

/** Only then is a turn checked. */
export const hasWritten = (calls: readonly { name: string; ok: boolean }[]): boolean =>
  calls.some(({ name, ok }) => ok && agentTool(name)?.product === 'written');

/** The built-in plan with what the cloud has decided otherwise. */
export function planFor(scenario: TurnScenario): TurnPlan {
  const { repairBudgetMs, scenarios } = getQualitySettings();
  const general = scenario === 'ask' ? {} : { repairBudgetMs };
  return { ...turnPlans[scenario], ...fieldsSet(general), ...fieldsSet(scenarios?.[scenario] ?? {}) };
}

/** Whatever failed last is run again before anything is called mended. */
export function withFailedChecks(plan: TurnPlan, failed: readonly TurnCheck[]): TurnPlan {
  const again = failed.map(({ kind }) => [kind, true]);
  // Flows are run in the preview.
  const preview = plan.preview || failed.some(({ kind }) => kind === 'acceptance');
  return { ...plan, preview, ...Object.fromEntries(again) };
}

const fieldsSet = (fields: Partial<TurnPlan>): Partial<TurnPlan> =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined && value !== null));

export interface ChangeCounts {
  changed: string[];
  codeFiles: number;
  /** Among the code files. */
  newFiles: number;
}

/** A change that is mostly new files is reviewed like a new product: nobody should wait for that. */
export function reviewModeFor(
  scenario: TurnScenario,
  { review }: TurnPlan,
  { codeFiles, newFiles }: Omit<ChangeCounts, 'changed'>,
): ReviewMode {
  const mostlyNew = codeFiles > 0 && newFiles * 2 >= codeFiles;
  return scenario === 'change' && review === 'sync' && mostlyNew ? planFor('create').review : review;
}

const onlyAsked =
  '用户这一轮是在提问:只能看,不能改。按项目现状回答;如果其实是想改,就说清楚打算怎么改,并在 NEXT 里给一句祈使句,比如「直接改」。';

const onlyPublished =
  '这个产品是做好了拿来发布的,在对话里只能看,不能改。说清楚问题出在哪、该去哪里改;不要提议由你来改,NEXT 里也不要写。';

/** A question is offered every tool, too: what the model reads before the conversation stays in its service's cache. */
export function holdToPlan(tools: ToolSet, plan: TurnPlan, onlyToPublish = false): ToolSet {
  if (plan.tools !== 'read') return tools;
  return wrapTools(tools, async ({ name, run }) => {
    if (!agentTool(name)?.answers) throw new Error(onlyToPublish ? onlyPublished : onlyAsked);
    return run();
  });
}

/** The plan's model where it names one that can be had, else the session's. */
export function mainModelFor(
  session: { model: Model; modelId: string; modelFor?(id: string): Model | undefined },
  { model: id }: TurnPlan,
): NamedModel {
  const model = id && id !== session.modelId ? session.modelFor?.(id) : undefined;
  return id && model ? { model, id } : { model: session.model, id: session.modelId };
}
