import { sourceOf } from '../../../../common/source-of.ts';
import { pollUntil } from '../../../../common/waiting/poll-until.ts';
import type { HiddenPage, Rectangle } from '../../../../desktop/windows.ts';
import { type Clock, realClock } from '../clock.ts';
import {
  announcePlaytest,
  type GameProbe,
  largestCanvas,
  readGame,
  showOnlyCanvases,
} from '../in-page/game.ts';
import { phoneView } from '../inspection.ts';
import { isMostlyOneColor } from '../one-color.ts';
import {
  type FinishedRound,
  judgePlaytest,
  type PlaytestFacts,
  type PlaytestResult,
} from './judge-playtest.ts';
import { centre, Player } from './player.ts';

const loadMs = 15_000;
const readyWait = { everyMs: 250, timeoutMs: 8000 };
const input = { forMs: 6000, actions: 60, pauseMs: 250, shotAfterMs: 3000 };
const playing = { forMs: 10_000, actions: 80, pauseMs: 200 };
/** Longer than a fade, and often enough to come between two effects. */
const looks = { count: 8, pauseMs: 600 };
const slowPhone = 4;
const everyPixel = 3;
const mark = '[试玩] ';

/** Plays the page's game for some twenty seconds as a stranger with a phone would, and judges how it went. */
export async function runPlaytest(
  page: HiddenPage,
  url: string,
  consoleErrors: string[],
  clock: Clock = realClock,
): Promise<PlaytestResult> {
  const errorsBefore = consoleErrors.length;
  const shots: Uint8Array[] = [];
  const facts = await play(page, url, shots, clock);
  const errors = consoleErrors.splice(errorsBefore);
  consoleErrors.push(...errors.map((error) => (error.startsWith(mark) ? error : mark + error)));
  const { before, after, blank } = facts;
  return { ...judgePlaytest({ ...facts, errors: errors.length }), before, after, blank, shots };
}

type Seen = Omit<PlaytestFacts, 'errors'>;

async function play(page: HiddenPage, url: string, shots: Uint8Array[], clock: Clock): Promise<Seen> {
  const player = new Player(page, clock);
  const read = () => page.run<GameProbe | undefined>(sourceOf(readGame)).catch(() => undefined);
  const shoot = async () => {
    const shot = await page.capture().catch(() => undefined);
    if (shot) shots.push(shot);
  };

  await page.emulatePhone().catch(() => {});
  await page.load(url, { timeoutMs: loadMs }).catch(() => {});
  let ready: GameProbe | undefined;
  const isReady = async () => {
    ready = await read();
    return ready?.ready || undefined;
  };
  const started = await pollUntil(isReady, { ...readyWait, ...clock });
  await shoot();
  if (!started || !ready) return { ready: false, blank: false, before: ready, rounds: [] };

  await page.run(sourceOf(announcePlaytest)).catch(() => {});
  await clock.sleep(1000);
  const before = await read();
  const frames = { before: ready.frames, after: before?.frames ?? 0 };
  if (frames.after <= frames.before) {
    return { ready: true, frames, blank: false, before: ready, after: before, rounds: [] };
  }

  const wasBlank = await canvasLooksBlank(page);
  await playInputPhase(player, shoot, clock);
  const after = await read();
  await shoot();
  const blank = wasBlank && (await staysBlank(page, player, read, clock));
  const seen = { ready: true, frames, blank, before, after };
  if (blank) return { ...seen, rounds: [] };
  const rounds = await playRounds(player, read, after?.overs ?? 0, clock);
  return { ...seen, rounds, fps: await measureThrottledFps(page, read, clock) };
}

/** Effects pass over an empty canvas too, and scenes fade: it draws nothing when it is empty twice in a row. */
async function staysBlank(
  page: HiddenPage,
  player: Player,
  read: () => Promise<GameProbe | undefined>,
  clock: Clock,
): Promise<boolean> {
  let emptyLooks = 0;
  for (let look = 0; look < looks.count && emptyLooks < 2; look += 1) {
    if (!(await read())?.alive) await player.tapAt(centre);
    await clock.sleep(looks.pauseMs);
    const isEmpty = await canvasLooksBlank(page);
    const game = await read();
    // After a round, a card of the page may stand over an empty canvas.
    const isOver = game !== undefined && !game.alive && game.overs > 0;
    emptyLooks = isEmpty && !isOver ? emptyLooks + 1 : 0;
  }
  return emptyLooks === 2;
}

async function canvasLooksBlank(page: HiddenPage): Promise<boolean> {
  const area = await page.run<Rectangle | undefined>(sourceOf(largestCanvas)).catch(() => undefined);
  // The page's background shines through an empty canvas, and its texts lie over it.
  const showAlone = (alone: boolean) => page.run(sourceOf(showOnlyCanvases, alone)).catch(() => {});
  if (area) await showAlone(true);
  const picture = await page.pixels({ area }).catch(() => undefined);
  if (area) await showAlone(false);
  return picture !== undefined && isMostlyOneColor(picture.rgba, everyPixel);
}

async function playInputPhase(player: Player, shoot: () => Promise<void>, clock: Clock): Promise<void> {
  const start = clock.now();
  const passed = () => clock.now() - start;
  const actions = [
    () => player.tapAt(centre),
    () => player.swipeAcross('left'),
    () => player.pressKey('Left'),
    () => player.swipeAcross('right'),
    () => player.pressKey('Right'),
    () => player.pressKey('Space', 80),
  ];
  let isShot = false;
  await player.tapAt(centre);
  await clock.sleep(500);
  for (let index = 0; index < input.actions && passed() < input.forMs; index += 1) {
    await actions[index % actions.length]?.();
    if (!isShot && passed() >= input.shotAfterMs) {
      isShot = true;
      await shoot();
    }
    await clock.sleep(input.pauseMs);
  }
  if (!isShot) await shoot();
}

/** Plays on without any skill, starting again whenever a round is over. */
async function playRounds(
  player: Player,
  read: () => Promise<GameProbe | undefined>,
  oversBefore: number,
  clock: Clock,
): Promise<FinishedRound[]> {
  const rounds: FinishedRound[] = [];
  const end = clock.now() + playing.forMs;
  let overs = oversBefore;
  for (let n = 0; n < playing.actions && clock.now() < end; n += 1) {
    const game = await read();
    if (game && game.overs > overs) {
      overs = game.overs;
      if (game.roundMs > 0) rounds.push({ ms: game.roundMs, score: game.score });
    }
    const isEven = n % 2 === 0;
    if (game && !game.alive) {
      await player.tapAt(isEven ? { x: centre.x, y: phoneView.height * 0.75 } : centre);
      await player.pressKey('Space', 60);
    } else if (n % 3 === 0) {
      await player.tapAt(isEven ? centre : { x: centre.x, y: Math.round(phoneView.height * 0.35) });
    } else {
      await player.pressKey(n % 3 === 1 ? 'Left' : 'Right', 200);
    }
    await clock.sleep(playing.pauseMs);
  }
  return rounds;
}

/** Pictures a second on a slow phone. */
async function measureThrottledFps(
  page: HiddenPage,
  read: () => Promise<GameProbe | undefined>,
  clock: Clock,
): Promise<number | undefined> {
  try {
    await page.slowDown(slowPhone);
    await clock.sleep(500);
    const first = { game: await read(), at: clock.now() };
    await clock.sleep(2000);
    const second = { game: await read(), at: clock.now() };
    const seconds = (second.at - first.at) / 1000;
    if (!first.game || !second.game || seconds <= 0) return undefined;
    return Math.round((second.game.frames - first.game.frames) / seconds);
  } catch {
    return undefined;
  } finally {
    await page.slowDown(1).catch(() => {});
  }
}
