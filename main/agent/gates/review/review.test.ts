import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { writeFiles } from '../../../projects/projects.fixture.ts';
import { git, modelThatAnswers, turnThatWrote, useSettings } from '../gates.fixture.ts';
import { changeDiffText, reviewDiff } from './diff-text.ts';
import { lineDiff } from './line-diff.ts';
import { backgroundReview } from './review.ts';

const lines = (letters: string) => [...letters].join('\n');

test.each([
  ['abcdefg', 'abcXefg', '@@ 第 2 行附近| b| c|+X|-d| e| f'],
  ['abcdefgh', 'bcdefghi', '@@ 第 1 行附近|-a| b| c|@@ 第 6 行附近| g| h|+i'],
  ['abc', 'abc', ''],
])('the difference of %s and %s', (before, after, diff) => {
  expect(lineDiff(lines(before).replaceAll('\n', '\r\n'), lines(after)).replaceAll('\n', '|')).toBe(diff);
});

test('the reviewer reads what has changed in the code since the last commit, when it is enough', async () => {
  const { context } = await turnThatWrote({ 'gone.ts': 'a\n', 'same.ts': 'b\n' });
  const { projectDir } = context;
  await git.commitAll(projectDir, 'before');
  await rm(join(projectDir, 'gone.ts'));
  await writeFiles(projectDir, { 'new.ts': 'c\n'.repeat(13), 'more.ts': 'd\n', 'notes.md': 'e\n' });
  const changed = ['gone.ts', 'same.ts', 'new.ts', 'notes.md'];
  expect(await reviewDiff(context, changed)).toBeUndefined();
  const diff = await reviewDiff(context, [...changed, 'more.ts']);
  expect(diff?.text.match(/^###.*/gm)).toEqual([
    '### gone.ts(已删除)',
    '### new.ts(新文件)',
    '### more.ts(新文件)',
  ]);
  expect((await changeDiffText(context, changed, 3)).text).toBe('###\n…(后面截断)');
});

const context = { request: 'a shop', reviewSystem: 'review' };
const seven = JSON.stringify({
  issues: [{ problem: ' ' }, null, ...[...'abcdef'].map((problem) => ({ problem }))],
});
const down = new Error('down');

test.each([
  ['keeps five issues', `\`\`\`json\n${seven}\n\`\`\``, down, 'done', 'abcde', 10],
  ['that answers mere words is none', 'looks {good}', down, 'failed', '', 10],
  ['falls back to the main model', down, seven, 'done', 'abcde', 10],
  ['fails with both', down, down, 'failed', '', 0],
])('a review %s', async (_name, reviewer, main, outcome, problems, input) => {
  const models = { reviewModel: modelThatAnswers(reviewer), model: modelThatAnswers(main) };
  expect(await backgroundReview({ ...context, ...models }, 'turn', 'diff').result).toMatchObject({
    outcome,
    issues: [...problems].map((problem) => ({ file: '', problem, fix: '' })),
    usage: { input },
  });
});

test('models that hang are left when the review is cancelled, or after their time', async () => {
  const hanging = { ...context, reviewModel: modelThatAnswers(), model: modelThatAnswers() };
  const review = backgroundReview(hanging, 'turn', 'diff');
  review.cancel();
  expect(await review.result).toMatchObject({ outcome: 'cancelled' });
  expect(hanging.model.doGenerateCalls).toEqual([]);
  useSettings({ reviewCallTimeoutMs: 1 });
  expect(await backgroundReview(hanging, 'turn', 'diff').result).toMatchObject({ outcome: 'failed' });
});
