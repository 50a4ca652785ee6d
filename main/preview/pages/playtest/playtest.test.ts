import { readdir, readFile } from 'node:fs/promises';
import type { ServerResponse } from 'node:http';
import { stripTypeScriptTypes } from 'node:module';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { sleep } from '../../../../common/waiting/sleep.ts';
import type { Clock } from '../clock.ts';
import type { GameProbe } from '../in-page/game.ts';
import { createPageInspector } from '../inspect-page.ts';
import { openBrowser, serveSite } from '../site.fixture.ts';
import { judgePlaytest, type PlaytestFacts } from './judge-playtest.ts';

const template = new URL('../../../../packages/templates/web-next/', import.meta.url);
const kit = new URL('kits/game/files/src/game/', template);
const blueprint = new URL('blueprints/game-blank/files/src/game/', template);

/** The template's own game, as a browser reads it. */
const script = (file: URL) => async (_: unknown, response: ServerResponse) => {
  const code = stripTypeScriptTypes(await readFile(file, 'utf8'));
  response.end(code.replace(/from "(\.[^"]+)"/g, 'from "$1.js"'));
};
const gamePage = (run: string) => `<style>body { margin: 0; height: 100vh; display: grid }</style>
  <canvas id=stage width=390 height=844></canvas><script type=module>${run}</script>`;

const kitGame = (parts: string) =>
  gamePage(`import { createTovaGame, gameHook } from '/game/kit/tova-game.js';
    import { popText, time } from '/game/kit/effects.js';
    createTovaGame(stage, { width: 390, height: 844, start() {}, ${parts} })`);

let browser: Awaited<ReturnType<typeof openBrowser>>;
let site: Awaited<ReturnType<typeof serveSite>>;

beforeAll(async () => {
  browser = await openBrowser();
  const kitFiles = (await readdir(new URL('kit/', kit))).filter((name) => name.endsWith('.ts'));
  site = await serveSite({
    '/': gamePage(`import { createTovaGame } from '/game/kit/tova-game.js';
      import { game } from '/game/game.js'; createTovaGame(stage, game)`),
    '/game/game.js': script(new URL('game.ts', blueprint)),
    '/game/tune.js': script(new URL('tune.ts', blueprint)),
    ...Object.fromEntries(
      kitFiles.map((name) => [`/game/kit/${name.replace(/ts$/, 'js')}`, script(new URL(`kit/${name}`, kit))]),
    ),
    // The dictionaries are found only by a project's own build.
    '/game/kit/texts.js': 'export const texts = () => ({});',
    '/black': gamePage(`const game = window.__tovaGame = { ready: true, frames: 0 };
      stage.getContext('2d').fillRect(0, 0, 390, 844);
      requestAnimationFrame(function frame() { game.frames++; requestAnimationFrame(frame) })`),
    '/empty': `${gamePage(`const game = window.__tovaGame = { ready: true, frames: 0 };
      requestAnimationFrame(function frame() { game.frames++; requestAnimationFrame(frame) })`)}
      <style>body, canvas { background: linear-gradient(gold, #0080) } h1 { position: fixed }</style><h1>Tap to play</h1>`,
    '/only-effects': kitGame(
      `update() { if (time.now % 3 < 0.2) popText({ x: 190, y: 400 }, '+1') }, draw() {}`,
    ),
    '/cards': kitGame(`update() { if (time.now % 3 < 0.1) gameHook.over() }, draw(paint) {
      if (window.__tovaGame?.alive && time.now % 3 < 2.8) paint.fillRect(90, 90, 200, 200) }`),
    '/not-a-game': '<h1>Hello</h1>',
  });
});
afterAll(async () => {
  await browser.close();
  site.close();
});

/** Waits a fifth of the time and tells as if it had been all of it, but for a second to draw and the end of effects. */
function quickClock(): Clock {
  let saved = 0;
  return {
    now: () => performance.now() + saved,
    sleep: async (ms, signal) => {
      const waited = ms === 1000 || ms === 600 ? ms : ms / 5;
      await sleep(waited, signal);
      saved += ms - waited;
    },
  };
}

// Six games at once, played and looked at for as long as a person would: a busy machine needs minutes.
describe.concurrent('a playtest', { timeout: 400_000 }, () => {
  const play = async (path: string) => {
    const inspect = createPageInspector({ ...browser, clock: quickClock() });
    return (await inspect(site.origin + path, { playtest: true, noScreenshot: true })).playtest;
  };

  test("plays the template's game", async ({ expect }) => {
    const result = await play('/');
    expect(result).toMatchObject({ blank: false, before: { ready: true, scene: 'start' } });
    expect(result?.after).toMatchObject({ scene: 'play', alive: true });
    // How smooth it runs depends on what else this computer does.
    expect(result?.detail).toMatch(/^(试玩通过|低端手机会卡)/);
    expect(result?.shots).toHaveLength(3);
  });

  test.for(['/black', '/empty', '/only-effects'])(
    'sees that nothing is drawn at %s',
    async (path, { expect }) => {
      const result = await play(path);
      expect([result?.status, result?.blank, result?.shots.length]).toEqual(['failed', true, 3]);
    },
  );

  test('knows a game that draws only while it is played, and fades', async ({ expect }) => {
    expect(await play('/cards')).toMatchObject({ blank: false, status: expect.not.stringMatching('failed') });
  });

  test('finds no game', async ({ expect }) => {
    const result = await play('/not-a-game');
    expect(result?.detail).toContain('游戏没启动');
    expect(result?.shots).toHaveLength(1);
  });
});

const probe: GameProbe = {
  ready: true,
  scene: 'start',
  score: 0,
  alive: false,
  overs: 0,
  frames: 60,
  roundMs: 0,
};
const playing = { ...probe, scene: 'play', score: 3, alive: true };
const fine: PlaytestFacts = {
  ready: true,
  frames: { before: 1, after: 60 },
  blank: false,
  before: probe,
  after: playing,
  errors: 0,
  rounds: [],
  fps: 60,
};
const hard = [
  { ms: 2100, score: 1 },
  { ms: 4990, score: 2 },
];

test.each<[Partial<PlaytestFacts>, string, string]>([
  [{}, 'passed', 'scene=start score=0 overs=0 alive=false → scene=play score=3 overs=0 alive=true'],
  [{ rounds: [{ ms: 21_000, score: 4 }] }, 'passed', '(乱玩结束 1 局:21.0s/4分;低端机模拟帧率 60 帧/秒)'],
  [{ after: { ...playing, score: 0 } }, 'passed', '还是 0 分'],
  [{ frames: { before: 9, after: 9 }, errors: 1 }, 'failed', '(9 → 9)'],
  [{ errors: 2, fps: 10 }, 'failed', '(2 条'],
  [{ after: { ...probe, overs: 1, roundMs: 2500 }, rounds: hard }, 'warn', '只撑了 2.5 秒'],
  [{ rounds: hard }, 'warn', '连续 2 局都不到 5 秒就结束(2.1s / 5.0s)'],
  [{ fps: 24, after: probe }, 'warn', '只有 24 帧/秒'],
  [{ after: { ...probe, frames: 900 } }, 'warn', '操作后状态没变'],
])('judges %j', (changes, status, detail) => {
  const judged = judgePlaytest({ ...fine, ...changes });
  expect(judged.status).toBe(status);
  expect(judged.detail).toContain(detail);
});
