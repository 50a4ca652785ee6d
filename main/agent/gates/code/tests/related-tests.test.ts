import { join } from 'node:path';
import { expect, test } from 'vitest';
import { folderWith } from '../../../tools/tools.fixture.ts';
import { runRelatedTests } from './related-tests.ts';
import { selectRelatedTests } from './select-tests.ts';
import { isEnvironmentFailure } from './test-failure.ts';

test('a change selects the tests beside it and those that import it', async () => {
  const related = {
    'src/lib/cart.test.ts': '',
    'src/lib/__tests__/cart.test.ts': '',
    'src/alias.test.ts': 'import { a } from "@/lib/cart";',
    'src/app/late.test.tsx': "await import('../lib/cart.ts');",
    'src/bare.test.ts': "import './money';",
    'src/changed.test.ts': '',
  };
  const files = { 'src/other.test.ts': "import 'lib/cart'; require('./lib/cart-row');", ...related };
  const dir = await folderWith(files);
  const changed = ['src/lib/cart.ts', 'src/money/index.ts', 'src/changed.test.ts'];
  expect(await selectRelatedTests(dir, changed, Object.keys(files), 'src/')).toEqual(Object.keys(related));
  expect(await runRelatedTests({ projectDir: dir }, dir, [])).toBeUndefined();
});

test('tests really run, also in a folder named like a pattern, and only the code can fail them', async () => {
  const expects = (total: number) =>
    `import assert from 'node:assert'; import { total } from '@/cart'; assert.strictEqual(total, ${total});`;
  const projectDir = await folderWith({
    'src/cart/index.ts': "import { price } from '../price'; export const total: number = price * 2;",
    'src/price.ts': 'export const price = 2;',
    'src/right.test.ts': expects(4),
    'src/[id]/(shop)/wrong.test.ts': expects(5),
    'src/phone.test.ts': "import '@/cart'; import 'not-installed';",
  });
  expect(await runRelatedTests({ projectDir }, join(projectDir, 'src'), ['src/cart/index.ts'])).toEqual({
    ok: false,
    count: 2,
    output: expect.stringMatching(/^### src\/\[id\]\/\(shop\)\/wrong.test.ts\n.*4 !== 5/s),
    files: ['src/[id]/(shop)/wrong.test.ts'],
    skippedEnv: ['src/phone.test.ts'],
  });
});

test.each([
  ['node: bad option: --experimental-strip-types', true],
  ['[could not start node: spawn node ENOENT]', true],
  ['ReferenceError: window is not defined', true],
  ["AssertionError: Cannot find module 'cart'", false],
  ['TypeError: total is not a function', false],
  ['[timeout after 60000ms, killed]', false],
])('%s is a failure of the environment: %s', (output, expected) => {
  expect(isEnvironmentFailure(output)).toBe(expected);
});
