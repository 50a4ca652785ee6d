import { tailText } from '../../../../shared/text/cut-text.ts';
import { emitVerify, type QualityContext } from '../quality-context.ts';
import type { CheckOutcome, QualityResult } from '../results.ts';
import { faultyFiles } from './hygiene.ts';
import type { GateRun } from './run-gates.ts';

export function emitGateVerifies(context: QualityContext, run: GateRun, attempt: number): void {
  const { typecheck, hygiene, tests } = run;
  if (typecheck) emitVerify(context, { ...typecheck, attempt });
  if (hygiene) {
    const count = hygiene.length;
    emitVerify(context, { kind: 'hygiene', ok: count === 0, attempt, count, output: hygiene.join('\n') });
  }
  if (tests?.count) {
    emitVerify(context, { kind: 'tests', ok: tests.ok, attempt, count: tests.count, output: tests.output });
  }
}

/** What the model is told of each gate that has failed. */
export function gateRepairSections({ typecheck, hygiene, tests }: GateRun): string[] {
  const sections: string[] = [];
  if (typecheck && !typecheck.ok) {
    sections.push(`【类型检查】没有通过(pnpm exec tsc --noEmit):\n${tailText(typecheck.output, 5000)}`);
  }
  if (hygiene?.length) {
    sections.push(
      `【代码规范】下面这些不符合规范(文件 ≤300 行、函数 ≤60 行、不用 any、不留 console.log、'use client' 文件不引入数据库 / 服务端模块)。拆文件时按职责拆,别为凑行数硬切:\n${hygiene.join('\n')}`,
    );
  }
  if (tests && !tests.ok) {
    sections.push(
      `【业务测试】和这轮改动相关的测试没通过。先判断是代码错了还是测试过时了:代码错就修代码;需求确实变了才改测试,并说明原因:\n${tailText(tests.output, 4000)}`,
    );
  }
  return sections;
}

export const checkOutcome = (
  last: { ok: boolean; output: string; files?: string[] },
  failedFirst: boolean,
): CheckOutcome =>
  last.ok
    ? { ok: true, repaired: failedFirst }
    : { ok: false, repaired: false, output: tailText(last.output, 2000), files: last.files };

/** How the gates stand after their last run, measured against their first. */
export function recordGateResults(first: GateRun, { typecheck, hygiene, tests }: GateRun): QualityResult {
  const result: QualityResult = {};
  if (typecheck) result.typecheck = checkOutcome(typecheck, first.typecheck?.ok === false);
  if (hygiene?.length) {
    const [problems, files] = [hygiene.slice(0, 12), faultyFiles(hygiene)];
    result.hygiene = { ok: false, repaired: false, problems, files };
  } else if (hygiene) result.hygiene = { ok: true, repaired: Boolean(first.hygiene?.length) };
  if (tests?.count) result.tests = { ...checkOutcome(tests, first.tests?.ok === false), count: tests.count };
  if (tests?.skippedEnv.length) result.testsSkippedEnv = tests.skippedEnv.length;
  return result;
}
