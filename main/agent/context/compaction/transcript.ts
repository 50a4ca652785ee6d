import type { ModelMessage } from 'ai';
import { fieldOf } from '../../../../shared/as-object.ts';
import { cutText, tailText } from '../../../../shared/text/cut-text.ts';
import { safeJson } from '../../../models/guards/tool-guards.ts';
import { outputText } from './history.ts';

interface Line {
  kind: 'user' | 'assistant' | 'tool';
  text: string;
}

const withoutCodeMap = (text: string) => text.replace(/\n\n【代码地图(?:更新)?】.*$/s, '');

function transcriptLines({ role, content }: ModelMessage): Line[] {
  const said = (text: string): Line =>
    role === 'user'
      ? { kind: 'user', text: `用户: ${withoutCodeMap(text)}` }
      : { kind: 'assistant', text: `AI: ${cutText(text, 800)}` };
  if (typeof content === 'string') return [said(content)];
  return content.flatMap((part): Line[] => {
    switch (part.type) {
      case 'text':
        return [said(part.text)];
      case 'image':
      case 'file':
        return [said('[附件]')];
      case 'tool-call':
        return [{ kind: 'tool', text: `工具 ${part.toolName} ${cutText(subjectOf(part.input), 150)}` }];
      case 'tool-result': {
        const answer = outputText(part.output).replace(/\s+/g, ' ');
        return [{ kind: 'tool', text: `结果 ${part.toolName}: ${cutText(answer, 150)}` }];
      }
      default:
        return [];
    }
  });
}

const subjectOf = (input: unknown): string =>
  ['path', 'url', 'query'].map((name) => fieldOf(input, name)).find((value) => typeof value === 'string') ??
  safeJson(input);

/** The conversation as a text. What doesn't fit is taken from its middle: first the tools, then the agent's words. */
export function buildTranscript(messages: ModelMessage[], budget = 160_000): string {
  const lines = messages.flatMap(transcriptLines);
  const middle = lines.slice(10, Math.max(10, Math.floor(lines.length * 0.7)));
  const dropped = new Set<Line>();
  let total = lines.reduce((sum, { text }) => sum + text.length + 1, 0);
  for (const line of middle) {
    if (total <= budget || line.kind !== 'tool') continue;
    dropped.add(line);
    total -= line.text.length + 1;
  }
  for (const line of middle) {
    if (total <= budget || line.kind !== 'assistant') continue;
    const short = cutText(line.text, 200);
    total -= line.text.length - short.length;
    line.text = short;
  }
  const text = lines.flatMap((line) => (dropped.has(line) ? [] : [line.text])).join('\n');
  if (text.length <= budget) return text;
  const head = Math.floor(budget * 0.15);
  return `${cutText(text, head)}\n…(中间较早的对话省略)…\n${tailText(text, budget - head - 15)}`;
}
