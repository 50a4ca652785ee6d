/** What the window shows of how a turn went. */

import { agentTool } from '../../../shared/agent-tools.ts';
import {
  type AssistantMessage,
  type CheckKind,
  checkKinds,
  type FailureKind,
  type TurnCheck,
} from '../../../shared/records/chat-message.ts';
import type { FinishReason } from '../../../shared/records/session-event.ts';
import { tailText } from '../../../shared/text/cut-text.ts';
import type { CheckOutcome } from '../gates/results.ts';
import type { TurnResult } from '../turn/turn-result.ts';

const outputTail = 1200;

const told = ({ ok, repaired, output, files }: CheckOutcome) => ({
  ok,
  repaired,
  files,
  output: ok ? undefined : output && tailText(output, outputTail),
});

export function turnChecks({ verify, previewCheck, quality = {}, acceptance }: TurnResult): TurnCheck[] {
  const { hygiene, tests, review } = quality;
  const flows = acceptance?.status === 'not-configured' ? undefined : acceptance;
  const checks: Record<CheckKind, Omit<TurnCheck, 'kind'> | undefined> = {
    typecheck: verify && told(verify),
    preview: previewCheck && {
      ...told(previewCheck),
      count: previewCheck.pages,
      extra: previewCheck.clicks,
    },
    hygiene: hygiene && {
      ...told({ ...hygiene, output: hygiene.problems?.join('\n') }),
      count: hygiene.problems?.length ?? 0,
    },
    tests: tests && { ...told(tests), count: tests.count, extra: quality.testsSkippedEnv },
    review: review && {
      ok: review.issues === 0 || review.fixed,
      repaired: review.fixed,
      count: review.issues,
    },
    acceptance: flows && { ok: flows.status !== 'failed', repaired: false },
  };
  return checkKinds.flatMap((kind) => {
    const check = checks[kind];
    return check ? [{ kind, ...check }] : [];
  });
}

const failed = (check?: CheckOutcome) => check?.ok === false;

const isInvalid = ({ acceptance, verify, quality }: TurnResult) =>
  acceptance?.status === 'failed' || failed(verify) || failed(quality?.tests);

/** The model had more to do or to say, and nothing waits for the person instead. */
const isCutShort = ({ finishReason, ask, action, brief }: TurnResult) =>
  finishReason !== 'stop' && !ask && !action && brief?.status !== 'draft';

/** Untidy code and a reviewer's remarks alone don't make a turn a failure. */
export function turnOutcome(result: TurnResult): NonNullable<AssistantMessage['turnOutcome']> {
  if (result.finishReason === 'aborted') return 'aborted';
  return isCutShort(result) || failed(result.previewCheck) || isInvalid(result) ? 'error' : 'complete';
}

const cutShortBy: Partial<Record<FinishReason, FailureKind>> = {
  'tool-calls': 'tooLong',
  length: 'tooLong',
  'content-filter': 'filtered',
  other: 'model',
  unknown: 'model',
};

/** An answer that was cut short is asked for anew, in whatever words. */
export const unfinishedWork = (result: TurnResult): AssistantMessage['unfinished'] =>
  isCutShort(result) && result.scenario !== 'ask' ? result.scenario : undefined;

export function failureKind(result: TurnResult, lastInstallFailed: boolean): FailureKind {
  const { error, finishReason } = result;
  if (error?.kind) return error.kind === 'allowance' ? 'quota' : 'model';
  const cutShort = isCutShort(result) && cutShortBy[finishReason];
  if (cutShort) return cutShort;
  if (lastInstallFailed) return 'dependencies';
  if (failed(result.previewCheck)) return 'preview';
  return isInvalid(result) ? 'validation' : 'unknown';
}

/**
 * A wish was answered by looking, or only by what failed, whatever the words say. A command may do its work outside the
 * files, such as in the database; beside a failed edit or install it has only looked.
 */
export function leftUnchanged(
  { scenario, finishReason, tools, changed }: TurnResult,
  lastInstallFailed: boolean,
): boolean {
  if (changed || finishReason !== 'stop') return false;
  const isCommand = (name: string) => agentTool(name)?.product === 'run';
  const work = tools.filter(({ name }) => {
    const { answers, notes } = agentTool(name) ?? {};
    return !answers && !notes;
  });
  const hasFailed =
    lastInstallFailed || work.some(({ name, ok }) => !ok && agentTool(name) && !isCommand(name));
  const hasWorked = work.some(({ name, ok }) => ok && !(hasFailed && isCommand(name)));
  return (hasFailed || scenario === 'change' || scenario === 'fix') && !hasWorked;
}
