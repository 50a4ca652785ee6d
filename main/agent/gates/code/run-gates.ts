import { join } from 'node:path';
import { gateEnabled, type QualityContext } from '../quality-context.ts';
import type { TypecheckResult } from '../results.ts';
import { timeGate } from '../turn-clock.ts';
import { hygieneProblems } from './hygiene.ts';
import { runRelatedTests, type TestGateResult } from './tests/related-tests.ts';

export interface GateRun {
  typecheck?: TypecheckResult;
  hygiene?: string[];
  tests?: TestGateResult;
}

/** Somebody else's code is not held to our rules. */
export const checkCode = ({ template }: QualityContext): boolean => template !== 'external';

/** The three code gates, side by side. One that can't run says nothing. */
export async function runGates(context: QualityContext, changed: readonly string[]): Promise<GateRun> {
  const { projectDir, template, plan, failed, signal } = context;
  const faulty = failed.flatMap(({ files = [] }) => files);
  const paths = [...new Set([...changed, ...faulty])];
  const aliasRoot = template === 'web-next' ? join(projectDir, 'src') : projectDir;
  const ifOn = <T>(gate: 'hygiene' | 'tests', work: () => Promise<T>) =>
    checkCode(context) && gateEnabled(gate, plan) ? timeGate(context, gate, work) : undefined;
  const [typecheck, hygiene, tests] = await Promise.all([
    plan.typecheck === false ? undefined : timeGate(context, 'typecheck', () => context.typecheck(signal)),
    ifOn('hygiene', () => hygieneProblems(context, paths, signal, faulty)),
    ifOn('tests', () => runRelatedTests(context, aliasRoot, paths, signal)),
  ]);
  return { typecheck, hygiene, tests };
}
