import { expect, test } from 'vitest';
import type { InspectPage } from '../../preview/pages/inspection.ts';
import { writeFiles } from '../../projects/projects.fixture.ts';
import { readPendingNotes } from '../context/pending-notes.ts';
import { previewThatStarts } from '../tools/tools.fixture.ts';
import { turnPlans } from '../turn/plans.ts';
import { git, modelThatAnswers, turnThatWrote } from './gates.fixture.ts';
import { runQualityChecks } from './quality-checks.ts';
import type { QualityContext } from './quality-context.ts';

const check = (context: QualityContext) => runQualityChecks(context, () => !context.signal.aborted);

/** Answers the outputs one after another; an empty one has passed. */
const typechecks =
  (...outputs: string[]) =>
  async () => {
    const output = outputs.shift() ?? '';
    return { ok: !output, output };
  };
const crawls =
  (...outputs: string[]) =>
  async () => ({ pages: 2, clicks: 1, output: outputs.shift() ?? '' });
const inspector: InspectPage = async () => ({
  title: '',
  text: '',
  consoleErrors: [],
  failedRequests: [],
  links: [],
});
const manyLines = { 'src/a.ts': 'a();\n'.repeat(15) };

test.each<[string, Partial<QualityContext>, object, number]>([
  ['passes', { typecheck: typechecks() }, { verify: { ok: true, repaired: false } }, 0],
  ['is repaired', { typecheck: typechecks('TS1') }, { verify: { ok: true, repaired: true } }, 1],
  [
    'stays broken',
    { typecheck: typechecks('TS1', 'TS2', 'TS3'), maxAttempts: 3 },
    { verify: { ok: false, output: 'TS3' } },
    2,
  ],
  ['has no time left', { typecheck: typechecks('TS1'), deadline: 0 }, { verify: { output: 'TS1' } }, 0],
  [
    'loses its model',
    { typecheck: typechecks('TS1'), repair: async () => false },
    { verify: { ok: false, output: 'TS1' } },
    1,
  ],
])('a type check that %s', async (_name, changes, expected, repairs) => {
  const { context, repair } = await turnThatWrote({}, changes);
  expect(await check(context)).toMatchObject(expected);
  expect(context.clock.repairTimeout).toBe(context.deadline === 0);
  expect(repair).toHaveBeenCalledTimes(repairs);
  for (const [index, call] of repair.mock.calls.entries()) {
    expect(call).toEqual([expect.stringMatching(`【类型检查】.*\nTS${index + 1}$`), index, true]);
  }
});

test('nothing is said of checks that could not run', async () => {
  const files = { ...manyLines, 'src/a.test.ts': "import 'not-installed';" };
  const words = modelThatAnswers('I have no time');
  const { context, events } = await turnThatWrote(files, { model: words, typecheck: async () => undefined });
  expect(await check(context)).toEqual({ quality: { testsSkippedEnv: 1 } });
  expect(events()).toEqual([]);
});

test('a failing test and the review go into one repair, which is not escalated', async () => {
  const model = modelThatAnswers('{"issues":[{"file":"src/a.ts","problem":"twice","fix":"once"}]}');
  const test = "import assert from 'node:assert'; import { sum } from '@/sum'; assert.equal(sum, 3);";
  const files = { ...manyLines, 'src/sum.ts': 'export const sum = 2;', 'src/sum.test.ts': test };
  const { context, repair, events } = await turnThatWrote(files, { model });
  repair.mockImplementation(async () =>
    Boolean(await writeFiles(context.projectDir, { 'src/sum.ts': 'export const sum = 3;' })),
  );

  expect((await check(context)).quality).toEqual({
    typecheck: { ok: true, repaired: false },
    tests: { ok: true, repaired: true, count: 1 },
    review: { issues: 1, fixed: true },
  });
  expect(events()).toEqual([
    'typecheck 0 ok',
    'tests 0 failed',
    'review 0 failed',
    'typecheck 1 ok',
    'tests 1 ok',
  ]);
  expect(repair.mock.calls).toEqual([
    [
      expect.stringMatching(
        /【业务测试】.*### src\/sum.test.ts.*【澄舟代码审查】.*1\. src\/a.ts:twice\n {3}建议:once$/s,
      ),
      0,
      false,
    ],
  ]);
  expect(model.doGenerateCalls).toHaveLength(1);
  expect(context.usage).toEqual({ input: 10, output: 2, cached: 4 });
  expect(Object.keys(context.clock.metrics().gates).sort()).toEqual([
    'hygiene',
    'repair',
    'review',
    'tests',
    'typecheck',
  ]);
});

test('a test that failed in an earlier turn runs again, though the change has nothing to do with it', async () => {
  const test = "import assert from 'node:assert'; assert.equal(1 + 1, 3);";
  const { context } = await turnThatWrote({ 'src/sum.test.ts': test }, { maxAttempts: 1 });
  const files = (await check(context)).quality?.tests?.files;
  expect(files).toEqual(['src/sum.test.ts']);

  await git.commitAll(context.projectDir, 'the turn');
  await writeFiles(context.projectDir, { 'src/other.ts': 'export const other = 1;' });
  expect((await check(context)).quality?.tests).toBeUndefined();
  const failed = [{ kind: 'tests' as const, ok: false, repaired: false, files }];
  expect((await check({ ...context, failed })).quality?.tests).toMatchObject({ ok: false, count: 1 });
});

test('the turn goes on without a review that takes too long', async () => {
  const plan = { ...turnPlans.change, reviewTimeoutMs: 1 };
  const { context, events } = await turnThatWrote(manyLines, { model: modelThatAnswers(), plan });
  expect((await check(context)).quality).toEqual({ typecheck: { ok: true, repaired: false } });
  expect(context.clock.reviewTimeout).toBe(true);
  expect(events()).toEqual(['typecheck 0 ok']);
});

test('gates that were stopped say nothing', async () => {
  const model = modelThatAnswers();
  const files = { ...manyLines, 'src/a.test.ts': 'setInterval(() => {}, 1000);' };
  const { context, stop, repair, events } = await turnThatWrote(files, { model, inspector });
  const checked = check(context);
  await expect.poll(() => model.doGenerateCalls).toHaveLength(1);
  stop.abort();
  expect(await checked).toEqual({ quality: {} });
  expect(events()).toEqual([]);
  expect(repair).not.toHaveBeenCalled();
});

test.each<[string, Partial<QualityContext>, object | undefined, string[]]>([
  [
    'a page error is repaired',
    { crawl: crawls('boom') },
    { ok: true, repaired: true, pages: 2, clicks: 1 },
    ['逐页.*\n\nboom'],
  ],
  [
    'a game stays broken',
    { crawl: crawls('a', 'b'), game: true },
    { ok: false, repaired: false, output: 'b', pages: 2, clicks: 1 },
    ['自动试玩'],
  ],
  [
    "a product that doesn't start fails",
    { preview: previewThatStarts('error', 'error') },
    {
      ok: false,
      repaired: false,
      pages: 0,
      clicks: 0,
      output: 'dev server 报错:\npreview not ready: error\nthe log',
    },
    ['the log'],
  ],
  [
    'it is started again after its repair',
    { preview: previewThatStarts('error', 'ready') },
    { ok: true, repaired: true, pages: 1, clicks: 0 },
    ['the log'],
  ],
  ['an app that nobody has started is left off', { template: 'mobile-expo' }, undefined, []],
  [
    'an app that was broken is started',
    { template: 'mobile-expo', failed: [{ kind: 'acceptance', ok: false, repaired: false }] },
    { ok: true, repaired: false, pages: 1, clicks: 0 },
    [],
  ],
])('the preview: %s', async (_name, changes, previewCheck, requests) => {
  const { context, repair } = await turnThatWrote({}, { inspector, ...changes });
  expect((await check(context)).previewCheck).toEqual(previewCheck);
  expect(repair.mock.calls).toEqual(requests.map((text) => [expect.stringMatching(text), 0, true]));
});

test('Stop ends the wait for the preview, and a crawl that was cut off has not passed', async () => {
  const waiting = await turnThatWrote({}, { inspector, preview: previewThatStarts() });
  const checked = check(waiting.context);
  await expect.poll(() => waiting.context.preview.state.status).toBe('starting');
  waiting.stop.abort();
  expect((await checked).previewCheck).toBeUndefined();

  const crawling = await turnThatWrote({}, { inspector });
  const crawl = crawls('boom');
  crawling.context.crawl = () => {
    if (crawling.repair.mock.calls.length > 0) crawling.stop.abort();
    return crawl();
  };
  expect((await check(crawling.context)).previewCheck).toMatchObject({ ok: false, output: 'boom' });
});

test('a failed flow is told but not repaired, and games have none', async () => {
  const files = { 'tests/tova-flows.json': 'no flows' };
  const site = await turnThatWrote(files, { inspector });
  expect((await check(site.context)).acceptance?.status).toBe('failed');
  expect(site.events()).toEqual(['typecheck 0 ok', 'preview 0 ok', 'acceptance 0 failed']);
  expect(site.repair).not.toHaveBeenCalled();
  expect(await readPendingNotes(site.context.projectDir)).toEqual([
    expect.stringContaining('验收文件格式不正确'),
  ]);
  const game = await turnThatWrote(files, { inspector, game: true });
  expect((await check(game.context)).acceptance).toBeUndefined();
});

test('flows that were stopped have not passed', async () => {
  const flows = [{ name: 'Open', path: '/', steps: [{ type: 'expectText', selector: 'h1', value: 'Shop' }] }];
  const { context, stop } = await turnThatWrote({ 'tests/tova-flows.json': JSON.stringify({ flows }) });
  context.inspector = async () => {
    stop.abort();
    throw stop.signal.reason;
  };
  expect((await check(context)).acceptance).toBeUndefined();
  expect(stop.signal.aborted).toBe(true);
});
