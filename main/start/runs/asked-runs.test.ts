import { expect, test } from 'vitest';
import { askedRuns } from './asked-runs.ts';

test.each([
  [['PUBLISH', 'OUT'], false, ['pub']],
  [['PUBLISH', 'PANEL'], false, ['panel']],
  [['PUBLISH', 'INSPIRE', 'OUT'], false, ['inspire']],
  [['PANEL', 'INSPIRE', 'WIN'], false, []],
  [['FLOW', 'OUT'], true, ['flow']],
  [['STEPS_FILE'], false, ['steps']],
  [['STEPS_FILE'], true, []],
])('%j, packaged %s, arms %j', (names, packaged, tags) => {
  const env = Object.fromEntries(names.map((name) => [`VELMORA_SMOKE_${name}`, 'x']));
  expect(askedRuns(env, packaged).map(({ tag }) => tag)).toEqual(tags);
});
