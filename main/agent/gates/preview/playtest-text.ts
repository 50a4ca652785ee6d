import type { GameProbe } from '../../../preview/pages/in-page/game.ts';
import type { PlaytestResult } from '../../../preview/pages/playtest/judge-playtest.ts';

const statusWords = { passed: '通过', warn: '有提醒(不算失败)', failed: '失败' };

function stateText(probe: GameProbe | undefined): string {
  if (!probe) return '(读不到 window.__tovaGame)';
  const { ready, scene, score, alive, overs, frames } = probe;
  return `ready=${ready} scene=${scene || '(空)'} score=${score} alive=${alive} overs=${overs} frames=${frames}`;
}

export const playtestReportText = ({ status, detail, before, after, blank }: PlaytestResult): string =>
  [
    `试玩:${statusWords[status]} — ${detail}`,
    `开始时:${stateText(before)}`,
    `结束时:${stateText(after)}`,
    ...(blank ? ['画面几乎是单色(黑屏 / 白屏)'] : []),
  ].join('\n');
