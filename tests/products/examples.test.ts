import { execFileSync } from 'node:child_process';
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { runAcceptanceFlows } from '../../main/preview/pages/flows/run-flows.ts';
import { createPageInspector } from '../../main/preview/pages/inspect-page.ts';
import { openBrowser } from '../../main/preview/pages/site.fixture.ts';
import { lacksPackages, openTemplates, type Templates } from '../support/products/templates.ts';

const blueprintsOf = (template: string) =>
  readdirSync(join(import.meta.dirname, '../../packages/templates', template, 'blueprints'));
const examples = [
  ...blueprintsOf('web-next').flatMap((id) => (id.startsWith('game-') ? [] : [[id, 'web'] as const])),
  ...blueprintsOf('mobile-expo').map((id) => [id, 'app'] as const),
];

describe.skipIf(lacksPackages)('the examples', () => {
  let templates: Templates;
  let browser: Awaited<ReturnType<typeof openBrowser>>;
  beforeAll(async () => {
    [templates, browser] = await Promise.all([openTemplates(), openBrowser()]);
  });
  afterAll(() => Promise.all([templates.close(), browser.close()]));

  // Each brings the flow that its prompt describes; a flow also fails on any error of the page.
  test.for(examples)('%s passes the gates and does what it promises', async ([id, mode], { skip }) => {
    skip(mode === 'app' && !process.env.TOVA_TEST_ONLINE, 'the packages of an app come from the network');
    await using made = await templates.create(mode, id);
    // With the AI kit, so that the same run of the gates checks that too.
    execFileSync(process.execPath, ['scripts/add-kit.mjs', 'ai'], { cwd: made.project.projectDir });
    expect(await made.codeProblems()).toEqual([]);
    const url = await made.serve();
    async function verdicts() {
      const { flows } = await runAcceptanceFlows(made.project.projectDir, url, createPageInspector(browser));
      return flows.map(({ status, detail }) => detail ?? status);
    }
    // A flow gives a reload five seconds, which a busy machine can miss. Each try starts with empty storage.
    await expect.poll(verdicts).toEqual(['passed']);
  });
});
