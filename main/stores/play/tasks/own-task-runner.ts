import { makeQueue } from '../../../../common/waiting/queue.ts';
import { cutText } from '../../../../shared/text/cut-text.ts';
import type { PlayTaskInput } from '../../../../worker/protocol.ts';
import type { CloudClient } from '../../../cloud/client.ts';
import type { ReleaseTask } from '../../../cloud/endpoints/release.ts';
import { AppError, messageOf } from '../../../operations/errors.ts';
import type { ConsolePage } from '../chrome/console-page.ts';
import type { OnStatus, OpenConsole } from '../open-console.ts';

const ownTaskKinds = ['testers', 'audit', 'setup', 'review', 'prod_access', 'grant_app'];
const pokeEveryMs = 60_000;

/** Does the tasks that wait for the person's own Google Play account. */
export interface OwnTaskRunner {
  /** There may be one. */
  poke(): void;
  /** One was just asked for. Answers how many the round had, and never fails. */
  kick(): Promise<number>;
}

export interface OwnTaskParts {
  cloud: Pick<CloudClient, 'ownReleaseActions' | 'reportOwnReleaseAction'>;
  openConsole(onStatus: OnStatus): Promise<OpenConsole>;
  /** Answers the task's evidence. */
  runTask(page: ConsolePage, input: PlayTaskInput, onStep: (step: string) => void): Promise<unknown>;
  onStatus: OnStatus;
  now?(): number;
}

export function createOwnTaskRunner(parts: OwnTaskParts): OwnTaskRunner {
  const { now = Date.now } = parts;
  let round: Promise<number> | undefined;
  let again = false;
  let pokedAt = Number.NEGATIVE_INFINITY;

  function kick(): Promise<number> {
    again = round !== undefined;
    round ??= runRound(parts)
      .catch((error: unknown) => {
        console.warn('[play-own] 这一轮没跑成', messageOf(error));
        return 0;
      })
      .finally(() => {
        round = undefined;
        if (again) void kick();
      });
    return round;
  }

  return {
    kick,
    poke() {
      if (now() - pokedAt < pokeEveryMs) return;
      pokedAt = now();
      void kick();
    },
  };
}

async function runRound({ cloud, openConsole, runTask, onStatus }: OwnTaskParts): Promise<number> {
  const { tasks } = await cloud.ownReleaseActions();
  if (tasks.length === 0) return 0;
  let open: OpenConsole | undefined;
  // In a row, so that no step arrives after the end of its task.
  const inTurn = makeQueue();
  const report = ({ id }: ReleaseTask, news: object) =>
    inTurn(() => cloud.reportOwnReleaseAction(id, news)).catch((error: unknown) =>
      console.warn('[play-own] 回报失败', id, messageOf(error)),
    );

  async function carryOut(task: ReleaseTask): Promise<unknown> {
    const { kind } = task;
    if (!ownTaskKinds.includes(kind)) throw new AppError('play.taskUnknown', { kind });
    if (!open || open.page.closed()) open = await openConsole(onStatus);
    onStatus('running');
    const input = { kind, task, developerId: open.developerId };
    return runTask(open.page, input, (step) => void report(task, { progress: { step } }));
  }

  try {
    for (const task of tasks) {
      const outcome = await carryOut(task).then(
        (evidence) => ({ status: 'verified', evidence }),
        async (error: unknown) => {
          // The page may be stuck or signed out: the next task gets a new one.
          await open?.page.close();
          return { status: 'failed', error: cutText(messageOf(error), 900) };
        },
      );
      await report(task, outcome);
    }
  } finally {
    await open?.page.close();
    onStatus('idle');
  }
  return tasks.length;
}
