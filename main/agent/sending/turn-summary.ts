/** What the window shows of how a turn went. */

import type { AssistantMessage, FailureKind, TurnCheck } from '../../../shared/records/chat-message.ts';
import { tailText } from '../../../shared/text/cut-text.ts';
import type { CheckOutcome } from '../gates/results.ts';
import type { TurnResult } from '../turn/turn-result.ts';

const outputTail = 1200;

const told = ({ ok, repaired, output }: CheckOutcome) => ({
  ok,
  repaired,
  output: ok ? undefined : output && tailText(output, outputTail),
});

export function turnChecks({ verify, previewCheck, quality = {}, acceptance }: TurnResult): TurnCheck[] {
  const { hygiene, tests, review } = quality;
  const typecheck = verify ?? quality.typecheck;
  const flows = acceptance?.status === 'not-configured' ? undefined : acceptance;
  const checks: (TurnCheck | undefined)[] = [
    typecheck && { kind: 'typecheck', ...told(typecheck) },
    previewCheck && {
      kind: 'preview',
      ...told(previewCheck),
      count: previewCheck.pages,
      extra: previewCheck.clicks,
    },
    hygiene && {
      kind: 'hygiene',
      ...told({ ...hygiene, output: hygiene.problems?.join('\n') }),
      count: hygiene.problems?.length ?? 0,
    },
    tests && { kind: 'tests', ...told(tests), count: tests.count, extra: quality.testsSkippedEnv },
    review && {
      kind: 'review',
      ok: review.issues === 0 || review.fixed,
      repaired: review.fixed,
      count: review.issues,
    },
    flows && { kind: 'acceptance', ok: flows.status !== 'failed', repaired: false },
  ];
  return checks.filter((check) => check !== undefined);
}

const failed = (check?: CheckOutcome) => check?.ok === false;

const isInvalid = ({ acceptance, verify, quality }: TurnResult) =>
  acceptance?.status === 'failed' || failed(verify) || failed(quality?.tests);

/** Untidy code and a reviewer's remarks alone don't make a turn a failure. */
export function turnOutcome(result: TurnResult): NonNullable<AssistantMessage['turnOutcome']> {
  if (result.finishReason === 'aborted') return 'aborted';
  return result.finishReason === 'error' || failed(result.previewCheck) || isInvalid(result)
    ? 'error'
    : 'complete';
}

export function failureKind(result: TurnResult, lastInstallFailed: boolean): FailureKind {
  const { error = '' } = result;
  if (/quota|rate.?limit|限额|(用量|今日).{0,8}上限|kuota|batas/i.test(error)) return 'quota';
  if (/模型|model|timeout|timed out|超时|网络|连接|fetch failed|ECONN|ENOTFOUND|503|502|429/i.test(error))
    return 'model';
  if (lastInstallFailed) return 'dependencies';
  if (failed(result.previewCheck)) return 'preview';
  return isInvalid(result) ? 'validation' : 'unknown';
}
