import type { wrapLanguageModel } from 'ai';

/** A handle to call one language model with. */
export type Model = ReturnType<typeof wrapLanguageModel>;

export interface NamedModel {
  model: Model;
  id: string;
}

export type ReasoningEffort = 'low' | 'medium' | 'high' | 'xhigh' | 'max';

/** One piece of a model's streamed answer, before the client has made steps of it. */
export type ModelStreamPart =
  Awaited<ReturnType<Model['doStream']>>['stream'] extends ReadableStream<infer Part> ? Part : never;

/** For calls that only put something into words. */
export const withoutThinking = { deepseek: { thinking: { type: 'disabled' } } };
