import { runAcceptanceGate } from './preview/acceptance-gate.ts';
import { runPreviewCheck } from './preview/preview-check.ts';
import type { QualityContext } from './quality-context.ts';
import { runQualityLoop } from './quality-loop.ts';
import type { QualityChecksResult } from './results.ts';

/** All checks of a turn that has written files: the code, then the running product, then its flows. */
export async function runQualityChecks(
  context: QualityContext,
  keepGoing: () => boolean,
): Promise<QualityChecksResult> {
  const { plan, inspector, game } = context;
  const quality = await runQualityLoop(context);
  const result: QualityChecksResult = { quality, verify: quality.typecheck };
  if (keepGoing() && inspector && plan.preview !== false) await runPreviewCheck(context, result);
  if (keepGoing() && !game && plan.acceptance !== false) await runAcceptanceGate(context, result);
  return result;
}
