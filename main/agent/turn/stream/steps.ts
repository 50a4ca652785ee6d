import type { AssistantContent, ModelMessage, StepResult, TextStreamPart, ToolResultPart, ToolSet } from 'ai';
import { agentTool } from '../../../../shared/agent-tools.ts';
import { asObject, fieldOf } from '../../../../shared/as-object.ts';
import { cutText } from '../../../../shared/text/cut-text.ts';
import { safeJson } from '../../../models/guards/tool-guards.ts';
import { messageOf } from '../../../operations/errors.ts';

/** One answer of the model, with what its tools have answered. */
export type Step = Pick<StepResult<ToolSet>, 'content'>;

const keptResultChars = 2000;

export const hasSpoken = ({ content }: Step) => content.some(({ type }) => type === 'text');

/** Builds up a step that still runs from what is streamed of it. */
export function addPart({ content }: Step, part: TextStreamPart<ToolSet>): void {
  const last = content.at(-1);
  if (part.type === 'tool-call' || part.type === 'tool-result' || part.type === 'tool-error') {
    content.push(part);
  } else if (part.type === 'text-delta') {
    if (last?.type === 'text') last.text += part.text;
    else content.push({ type: 'text', text: part.text });
  }
}

const callsOf = ({ content }: Step) => content.filter((part) => part.type === 'tool-call');

/** The step has put a question, an action or a draft before the person: it is their turn. */
export function stopOnHandOff({ steps }: { steps: Step[] }): boolean {
  const last = steps.at(-1);
  // After a refused call the person has nothing to answer, and the model can put it right.
  const done = last?.content.filter((part) => part.type === 'tool-result') ?? [];
  return done.some(({ toolName, input }) => {
    const handsOver = agentTool(toolName)?.handsOver;
    return handsOver === 'always' || (handsOver !== undefined && handsOver === fieldOf(input, 'status'));
  });
}

/** The reply of a call: its last words, unless they are too few to stand alone. */
export function finalStepText(texts: string[]): string {
  const said = texts.map((text) => text.trim()).filter(Boolean);
  const last = said.at(-1) ?? '';
  return last.length >= 20 ? last : said.join('\n\n');
}

/** A step as the history keeps it: without its reasoning, and with the beginning of long results. */
export function stepMessages(step: Step): ModelMessage[] {
  const content = step.content.flatMap((part): Exclude<AssistantContent, string> => {
    if (part.type === 'text') return part.text ? [{ type: 'text', text: part.text }] : [];
    if (part.type !== 'tool-call') return [];
    // A model service refuses a history in which a call's input is no object.
    const input = asObject(part.input) ?? {};
    return [{ type: 'tool-call', toolCallId: part.toolCallId, toolName: part.toolName, input }];
  });
  const results = callsOf(step).map(
    ({ toolCallId, toolName }): ToolResultPart => ({
      type: 'tool-result',
      toolCallId,
      toolName,
      output: { type: 'text', value: toolResultText(step, toolCallId) },
    }),
  );
  const messages: ModelMessage[] = content.length > 0 ? [{ role: 'assistant', content }] : [];
  return results.length > 0 ? [...messages, { role: 'tool', content: results }] : messages;
}

function toolResultText(step: Step, callId: string): string {
  const text = answerTo(step, callId);
  if (text.length <= keptResultChars) return text;
  const kept = cutText(text, keptResultChars);
  return `${kept}\n…[truncated ${text.length - kept.length} chars]`;
}

function answerTo({ content }: Step, callId: string): string {
  for (const part of content) {
    if (part.type === 'tool-error' && part.toolCallId === callId) return `Error: ${messageOf(part.error)}`;
    if (part.type === 'tool-result' && part.toolCallId === callId) {
      return typeof part.output === 'string' ? part.output : safeJson(part.output);
    }
  }
  // Broken off, or stopped while its tools ran. A call without a result would fail every later request.
  return 'Error: 中断了,这次调用没有做完,可能只做了一部分';
}
