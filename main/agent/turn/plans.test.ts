import { afterEach, expect, test } from 'vitest';
import { setQualitySettings } from '../models/quality-settings.ts';
import { classifyScenario } from './classify.ts';
import { planFor, reviewModeFor } from './plans.ts';

afterEach(() => setQualitySettings({}));

test.each([
  ['a site for tools?', 0, 'create'],
  ['白屏了', 0, 'fix'],
  ['修一下登录', 2, 'fix'],
  ['修改标题', 2, 'change'],
  ['怎么改颜色?', 2, 'change'],
  ['加载很慢吗', 2, 'ask'],
  ['Where is the address kept', 2, 'ask'],
  ['Can you add a prefix? ', 2, 'change'],
  ['can you put my address on it', 2, 'change'],
  ['Could there be music?', 2, 'change'],
  ['Can you explain the prices?', 2, 'ask'],
  ['能不能放上我的地址？', 2, 'change'],
  ['bisa taruh alamat saya?', 2, 'change'],
  ['Dogs on the first page', 2, 'change'],
  ['tombolnya tidak berfungsi', 2, 'fix'],
])('"%s" after %i messages is a %s', (text, historyLength, scenario) => {
  expect(classifyScenario(text, historyLength)).toBe(scenario);
});

test('the cloud’s word for a scenario holds over its general one', () => {
  setQualitySettings({
    repairBudgetMs: 100,
    scenarios: { ask: { tools: 'all' }, fix: { repairBudgetMs: 5, typecheck: null } },
  });
  expect(planFor('change').repairBudgetMs).toBe(100);
  expect(planFor('ask')).toMatchObject({ tools: 'all', repairBudgetMs: 0 });
  expect(planFor('fix')).toMatchObject({ repairBudgetMs: 5, typecheck: true });
});

test.each([
  [3, 2, 'async'],
  [3, 1, 'sync'],
  [0, 0, 'sync'],
])('a change of %i files, %i of them new, is reviewed %s', (codeFiles, newFiles, mode) => {
  expect(reviewModeFor('change', planFor('change'), { codeFiles, newFiles })).toBe(mode);
});
