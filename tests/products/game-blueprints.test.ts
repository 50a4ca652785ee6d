import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, test, vi } from 'vitest';
import { makeQueue } from '../../common/waiting/queue.ts';
import { runPlaytestGate } from '../../main/agent/gates/preview/playtest.ts';
import { createPageInspector } from '../../main/preview/pages/inspect-page.ts';
import type { InspectPage } from '../../main/preview/pages/inspection.ts';
import { openBrowser } from '../../main/preview/pages/site.fixture.ts';
import { lacksPackages, openTemplates, type Templates } from '../support/products/templates.ts';

const blueprints = join(import.meta.dirname, '../../packages/templates/web-next/blueprints');
const games = readdirSync(blueprints).filter((name) => name.startsWith('game-'));

/** The frame rate is judged by the clock, so on a busy machine it says nothing about the game. */
const passedOrBusy = /^(试玩通过|低端手机会卡)/;

vi.setConfig({ maxConcurrency: games.length });

describe.skipIf(lacksPackages)('a new game', () => {
  let templates: Templates;
  let browser: Awaited<ReturnType<typeof openBrowser>>;
  let inspect: InspectPage;
  // Playing is mostly waiting and can be done side by side; building takes all the machine has.
  const inTurn = makeQueue();

  beforeAll(async () => {
    [templates, browser] = await Promise.all([openTemplates(), openBrowser()]);
    inspect = createPageInspector(browser);
  }, 300_000);
  afterAll(() => Promise.all([templates.close(), browser.close()]));

  test.concurrent.for(games)(
    '%s passes the type check, the hygiene gate and the playtest',
    async (blueprint, { expect }) => {
      await using game = await templates.create('game', blueprint);
      const [problems] = await inTurn(() => Promise.all([game.codeProblems(), game.serve()]));
      expect(problems).toEqual([]);

      let verdict: string | undefined;
      const inspector: InspectPage = async (url, options) => {
        const report = await inspect(url, options);
        verdict = report.playtest?.detail;
        return report;
      };
      const { output } = await runPlaytestGate({ ...game.project, preview: game.preview, inspector });
      expect(output).toBe('');
      expect(verdict).toMatch(passedOrBusy);
    },
  );
});
