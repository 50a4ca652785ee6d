import { generateText, type ModelMessage } from 'ai';
import type { TurnStep } from '../../../../shared/records/session-event.ts';
import { type Model, withoutThinking } from '../../../models/model.ts';
import { messageOf } from '../../../operations/errors.ts';
import { appText } from '../../../settings/language.ts';
import { readDecisions, writeDecisions } from '../decisions.ts';
import { historyChars } from './history.ts';
import { slimHistory } from './slim-history.ts';
import { splitForCompaction } from './split.ts';
import { missingFiles, parseCompactionSummary, recentEditedFiles, type Summary } from './summary.ts';
import { buildTranscript } from './transcript.ts';

const thresholdChars = 400_000;
/** Beyond this a poor summary is better than none. */
const urgentChars = thresholdChars * 1.5;
const fewMessages = 14;

export interface Summarizer {
  model: Model;
  /** Asked for only when there is something to summarise. */
  system(): string;
  signal?: AbortSignal;
}

/** Keeps the history within what a model can read. A failure is told, and the turn goes on without a summary. */
export async function compactStep(
  history: ModelMessage[],
  summarizer: Summarizer,
  projectDir: string,
  tell: (step: TurnStep) => void,
): Promise<{ history: ModelMessage[]; compacted: boolean }> {
  const slimmed = { history: slimHistory(history), compacted: false };
  try {
    const result = await compactHistory(slimmed.history, summarizer, await readDecisions(projectDir));
    if (!result) return slimmed;
    if (result.decisions) await writeDecisions(projectDir, result.decisions);
    tell({ type: 'compacted' });
    return { history: result.history, compacted: true };
  } catch (error) {
    if (!summarizer.signal?.aborted) {
      tell({ type: 'error', message: appText('session.compactFailed', { reason: messageOf(error) }) });
    }
    return slimmed;
  }
}

/** The history with a summary in place of its older part; nothing while it is short or the summary is poor. */
export async function compactHistory(
  history: ModelMessage[],
  summarizer: Summarizer,
  existing: string,
): Promise<{ history: ModelMessage[]; decisions: string } | undefined> {
  const size = historyChars(history);
  if (size <= thresholdChars || history.length <= fewMessages) return undefined;
  const split = splitForCompaction(history, thresholdChars);
  if (!split) return undefined;

  const known = existing.trim() && `已有的要求与决定(之前整理的,在此基础上合并):\n${existing.trim()}\n\n`;
  const prompt = `${known}对话记录:\n${buildTranscript(split.older)}`;
  const files = recentEditedFiles(split.older);
  const isPoor = (summary: Summary) => missingFiles(files, summary).length * 2 > files.length;
  let answer = await summarize(summarizer, prompt, existing);
  if (isPoor(answer)) {
    const reminder = `注意:上一次整理漏掉了最近改过的这些文件,这次在「当前工程状态」里写清它们各是做什么的、改到哪了:${missingFiles(files, answer).join('、')}`;
    answer = await summarize(summarizer, `${prompt}\n\n${reminder}`, existing);
    if (isPoor(answer) && size <= urgentChars) return undefined;
  }
  // The older turns would be lost for nothing.
  if (!answer.summary) throw new Error('The model has answered no summary');
  return { history: [...opening(answer.summary), ...split.recent], decisions: answer.decisions };
}

async function summarize({ model, system, signal }: Summarizer, prompt: string, existing: string) {
  const { text } = await generateText({
    model,
    instructions: system(),
    prompt,
    maxOutputTokens: 8000,
    providerOptions: withoutThinking,
    abortSignal: signal,
  });
  return parseCompactionSummary(text, existing);
}

const opening = (summary: string): ModelMessage[] => [
  {
    role: 'user',
    content: `（系统提示:以下是更早对话的摘要,之后的消息是最近的原文。用户明确的要求与决定在系统提示「用户要求与决定」里。工程文件以磁盘为准,不确定就重新读。）\n\n${summary}`,
  },
  { role: 'assistant', content: '好的,我已了解之前的进度,继续。' },
];
