import type { GameProbe } from '../in-page/game.ts';

export interface PlaytestResult {
  status: 'passed' | 'warn' | 'failed';
  detail: string;
  before?: GameProbe;
  after?: GameProbe;
  /** The canvas was of one colour before and after input. */
  blank: boolean;
  /** PNG pictures in the order taken. */
  shots: Uint8Array[];
}

export interface FinishedRound {
  ms: number;
  score: number;
}

/** What a playtest has seen. */
export interface PlaytestFacts {
  ready: boolean;
  /** Pictures drawn when the game was ready, and a second later. */
  frames?: { before: number; after: number };
  blank: boolean;
  /** Readings before and after six seconds of input. */
  before?: GameProbe;
  after?: GameProbe;
  errors: number;
  rounds: FinishedRound[];
  /** On a slow phone. */
  fps?: number;
}

const shortRoundMs = 3000;
const hardRoundMs = 5000;
const smoothFps = 30;

const secondsOf = (ms: number) => (ms / 1000).toFixed(1);

/** The first thing that is wrong decides. */
export function judgePlaytest(facts: PlaytestFacts): Pick<PlaytestResult, 'status' | 'detail'> {
  const { frames = { before: 0, after: 0 }, before, after, rounds, fps } = facts;
  if (!facts.ready) {
    return failed(
      '游戏没启动:8 秒内 window.__tovaGame.ready 没有变成 true(检查游戏是否用套件的 createTovaGame 启动、启动时有没有报错)。',
    );
  }
  if (frames.after <= frames.before) {
    return failed(`画面卡住:1 秒内 frames 没有增长(${frames.before} → ${frames.after}),游戏循环没在跑。`);
  }
  if (facts.blank) return failed('黑屏 / 白屏:画布几乎是单一颜色,模拟操作后也一样,画面没画出来。');
  if (facts.errors > 0) return failed(`试玩中有报错(${facts.errors} 条,见带「[试玩]」前缀的报错),先修掉。`);

  const isFirstOver = after && before && after.overs > before.overs;
  if (isFirstOver && after.roundMs > 0 && after.roundMs < shortRoundMs) {
    return warned(
      `开局太快结束:试玩时一局只撑了 ${secondsOf(after.roundMs)} 秒就 over 了,新玩家来不及反应。把前 10 秒放慢(速度更低、障碍更少、给一次容错或无敌时间),再试玩。`,
    );
  }
  if (rounds.length >= 2 && rounds.every(({ ms }) => ms < hardRoundMs)) {
    const lengths = rounds.map(({ ms }) => `${secondsOf(ms)}s`).join(' / ');
    return warned(
      `太难了:试玩连续 ${rounds.length} 局都不到 5 秒就结束(${lengths})。新玩家第一局至少要能撑 15 秒:放慢开局、减少障碍、加大判定宽容或给几条命,再试玩。`,
    );
  }
  const summary = summarise(rounds, fps);
  if (fps !== undefined && fps < smoothFps) {
    return warned(
      `低端手机会卡:模拟低端安卓(CPU 慢 4 倍)时只有 ${fps} 帧/秒(要 30 以上才顺)。减少同屏物体和粒子数量、复用对象(对象池)、别在每帧里新建图形或文字。${summary}`,
    );
  }
  if (!before || !after || describe(before) === describe(after)) {
    return warned(
      '操作后状态没变:约 6 秒的点按 / 滑动 / 方向键 / 空格之后,scene、score、overs、alive 都没变化。检查输入是否接上、开始页点一下能否开局(有的游戏要玩更久才有变化)。',
    );
  }
  const hint =
    after.alive && after.score === 0
      ? '提示:玩了约 6 秒还是 0 分;如果正常玩也要很久才得第一分,考虑开局给容易拿的小奖励,让玩家马上有目标感。'
      : '';
  return {
    status: 'passed',
    detail: `试玩通过:游戏启动、画面在动,模拟操作后状态有变化(${describe(before)} → ${describe(after)})。${summary}${hint}`,
  };
}

const failed = (detail: string) => ({ status: 'failed', detail }) as const;
const warned = (detail: string) => ({ status: 'warn', detail }) as const;

const describe = ({ scene, score, overs, alive }: GameProbe) =>
  `scene=${scene || '-'} score=${score} overs=${overs} alive=${alive}`;

function summarise(rounds: FinishedRound[], fps: number | undefined): string {
  const played = rounds.map(({ ms, score }) => `${secondsOf(ms)}s/${score}分`).join('、');
  const parts = [
    ...(rounds.length > 0 ? [`乱玩结束 ${rounds.length} 局:${played}`] : []),
    ...(fps === undefined ? [] : [`低端机模拟帧率 ${fps} 帧/秒`]),
  ];
  return parts.length > 0 ? `(${parts.join(';')})` : '';
}
