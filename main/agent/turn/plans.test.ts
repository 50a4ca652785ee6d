import { afterEach, expect, test } from 'vitest';
import { setQualitySettings } from '../../models/quality-settings.ts';
import { classifyScenario } from './classify.ts';
import { planFor, reviewModeFor } from './plans.ts';

afterEach(() => setQualitySettings({}));

test.each([
  ['a site for tools?', true, 'create'],
  ['白屏了', true, 'fix'],
  ['修一下登录', false, 'fix'],
  ['修改标题', false, 'change'],
  ['怎么改颜色?', false, 'change'],
  ['加载很慢吗', false, 'ask'],
  ['Where is the address kept', false, 'ask'],
  ['Can you add a prefix? ', false, 'change'],
  ['can you put my address on it', false, 'change'],
  ['Could there be music?', false, 'change'],
  ['Can you explain the prices?', false, 'ask'],
  ['能不能放上我的地址？', false, 'change'],
  ['bisa taruh alamat saya?', false, 'change'],
  ['Dogs on the first page', false, 'change'],
  ['We are not open on Mondays', false, 'change'],
  ['tombolnya tidak berfungsi', false, 'fix'],
  ['The button does nothing', false, 'fix'],
  ['Why doesn’t the menu open?', false, 'fix'],
  ['点了按钮没有反应', false, 'fix'],
  ['tombolnya tidak bisa diklik', false, 'fix'],
])('"%s" to a product that is new (%s) is a %s', (text, isNew, scenario) => {
  expect(classifyScenario(text, isNew)).toBe(scenario);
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
