import { cloudPrompt, type PromptParams } from '../../models/markers.ts';
import { type Model, withoutThinking } from '../../models/model.ts';
import { holdsRedaction } from './redacted.ts';

export interface DraftRequest {
  /** What the model works from, its secrets already taken out. */
  prompt: string;
  maxTokens: number;
  seconds: number;
  /** For a draft that has to be worked out from code, not only put into words. */
  thinking?: boolean;
}

/**
 * One call under a prompt of the cloud. A failure is not tried again: a person waits, and can ask anew. An answer that
 * quotes what stands for a secret counts as none.
 */
export async function askForDraft(model: Model, task: PromptParams, request: DraftRequest): Promise<string> {
  const instructions = cloudPrompt(task);
  const { generateText } = await import('ai');
  const { text } = await generateText({
    model,
    instructions,
    prompt: request.prompt,
    maxOutputTokens: request.maxTokens,
    maxRetries: 0,
    providerOptions: request.thinking ? undefined : withoutThinking,
    abortSignal: AbortSignal.timeout(request.seconds * 1000),
  });
  return holdsRedaction(text) ? '' : text;
}

/** Models like to put a plain text into a block of code. */
export const withoutFence = (answer: string): string =>
  answer
    .trim()
    .replace(/^```(?:[\w-]*[ \t]*\r?\n)?|```$/g, '')
    .trim();
