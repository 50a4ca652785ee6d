import type { InspectReport } from '../../../preview/pages/inspection.ts';
import { addPendingNote } from '../../context/pending-notes.ts';
import type { QualityContext } from '../quality-context.ts';
import type { CrawlResult } from '../results.ts';
import { notOpenedNote, pageNote, problemText, readyUrl } from './findings.ts';
import { playtestReportText } from './playtest-text.ts';

export interface PlaytestGateOptions extends Pick<QualityContext, 'projectDir' | 'inspector' | 'preview'> {
  signal?: AbortSignal;
  onShot?(png: Uint8Array): void;
}

const warningNote = (detail: string) =>
  `上一轮回合末的自动试玩有提醒(不算失败):${detail}。如果玩法本来就要更久才有变化可以不管;否则检查开始页点一下能不能开局、操作有没有接上 input / pointer、gameHook.score / over 有没有调用。`;

/** Plays a game's start page for some seconds, on the screen of a phone. */
export async function runPlaytestGate(options: PlaytestGateOptions): Promise<CrawlResult> {
  const { projectDir, inspector, preview, signal, onShot } = options;
  const url = readyUrl(preview);
  if (!inspector || !url) return { pages: 0, output: '', clicks: 0 };
  let report: InspectReport;
  try {
    const look = { noScreenshot: true, playtest: true, signal };
    report = await inspector(new URL('/', url).href, look);
  } catch (error) {
    return { pages: 1, output: notOpenedNote('/', error), clicks: 0, playtest: 'failed' };
  }

  const { playtest } = report;
  for (const shot of playtest?.shots ?? []) onShot?.(shot);
  const verdict = playtest?.status === 'failed' ? playtestReportText(playtest) : '';
  const output = problemText(preview.buildErrors(), [verdict, pageNote('/(试玩中)', report, 8)]);
  if (playtest?.status === 'warn' && !output) {
    await addPendingNote(projectDir, warningNote(playtest.detail)).catch((error) =>
      console.warn('[quality] The warning of a playtest was not kept:', error),
    );
  }
  return { pages: 1, output, clicks: 0, playtest: playtest?.status };
}
