import {
  isStepCount,
  type LanguageModelUsage,
  type ModelMessage,
  streamText,
  type TextStreamPart,
  type ToolSet,
} from 'ai';
import { fieldOf } from '../../../../shared/as-object.ts';
import type { TokenUsage } from '../../../../shared/records/chat-message.ts';
import type { FinishReason, TurnStep } from '../../../../shared/records/session-event.ts';
import { isVisionModel } from '../../../models/catalogue.ts';
import { type CallOutcome, withCallTimeout } from '../../../models/guards/call-timeout.ts';
import type { NamedModel, ReasoningEffort } from '../../../models/model.ts';
import { type ModelError, ModelFailure } from '../../../models/model-errors.ts';
import { messageOf } from '../../../operations/errors.ts';
import { withoutPictures } from '../../context/user-message.ts';
import type { TurnClock } from '../../gates/turn-clock.ts';
import type { SteerMessage } from '../turn-result.ts';
import { explainInvalidCall } from './invalid-call.ts';
import { steeringMessage } from './steering.ts';
import { addPart, finalStepText, hasSpoken, type Step, stepMessages, stopOnHandOff } from './steps.ts';

/** Of one call of the model. */
const maxSteps = 80;

/** What the calls of one turn have brought so far. */
export interface TurnAccumulator {
  text: string;
  finishReason: FinishReason;
  toolLog: { name: string; ok: boolean }[];
  usage: TokenUsage;
  error?: ModelError;
  /** The model has begun an answer and not ended it. */
  midAnswer: boolean;
}

/** The same for all calls of a turn. */
export interface StepOptions {
  system: string;
  tools: ToolSet;
  tell(step: TurnStep): void;
  /** What the person has said since the last step. */
  takeSteers(): SteerMessage[];
  acc: TurnAccumulator;
  clock: TurnClock;
  humanize(failure: unknown): ModelError;
  history(): ModelMessage[];
  /** Without the keys of the product. */
  hide<Data>(data: Data): Data;
  /** Adds to the history, at once: what was done and said outlives a failure of the call. */
  remember(messages: ModelMessage[]): void;
  /** Hears of a step whose tools run, which can take minutes. */
  noteRunning(messages: ModelMessage[]): void;
}

export interface CallOptions {
  signal: AbortSignal;
  effort: ReasoningEffort;
}

const betweenAnswers: ReadonlySet<string> = new Set(['start', 'start-step', 'finish-step', 'finish']);

/** Lets the model work, step by step with its tools, until it has no more to do. */
export async function streamStep(
  { model, id }: NamedModel,
  options: StepOptions,
  { signal, effort }: CallOptions,
): Promise<void> {
  const { acc, clock, hide } = options;
  const remember = (step: Step) => options.remember(hide(stepMessages(step)));
  signal.throwIfAborted();
  const before = acc.text;
  acc.midAnswer = false;
  const messages = options.history();
  let running: Step = { content: [] };
  let [begun, ended] = [0, 0];
  const result = streamText({
    model: withCallTimeout(model, { onOutcome: (outcome, ms) => countCall(clock, outcome, ms) }),
    instructions: options.system,
    messages: isVisionModel(id) ? messages : messages.map(withoutPictures),
    tools: options.tools,
    stopWhen: [isStepCount(maxSteps), stopOnHandOff],
    prepareStep: (step) => (signal.aborted ? undefined : nextMessages(step, options)),
    onStepEnd(step) {
      ended += 1;
      remember(step);
    },
    repairToolCall: explainInvalidCall,
    abortSignal: signal,
    maxOutputTokens: 64_000,
    providerOptions: { deepseek: { thinking: { type: 'enabled' }, reasoningEffort: effort } },
    // Errors come as parts of the stream too; by default the client would print the whole request.
    onError: () => {},
  });
  try {
    for await (const part of result.stream) {
      if (part.type === 'start-step') {
        begun += 1;
        running = { content: [] };
      }
      if (part.type === 'text-delta' && !hasSpoken(running)) beginParagraph(options);
      if (part.type === 'finish-step') countUsage(part.usage, id, options);
      else mapStreamEvent(part, options);
      addPart(running, part);
      // The step may have ended before its parts are read here.
      if (part.type === 'tool-call' && begun > ended) options.noteRunning(hide(stepMessages(running)));
      if (part.type !== 'error') acc.midAnswer = !betweenAnswers.has(part.type);
    }
  } finally {
    // A stop or a failure undoes nothing that the step had done by then.
    if (begun > ended) remember(running);
  }
  // A cancelled stream ends like any other.
  signal.throwIfAborted();
  const steps = await result.steps;
  acc.text = before + finalStepText(steps.map(({ text }) => text));
}

/** The words of a step would otherwise run on from those of the step before. */
function beginParagraph({ acc, tell }: StepOptions): void {
  if (!acc.text.trim() || acc.text.endsWith('\n\n')) return;
  acc.text += '\n\n';
  tell({ type: 'text', delta: '\n\n' });
}

/** The client builds all later steps on the messages answered here. */
function nextMessages(step: { messages: ModelMessage[] }, { takeSteers, remember, hide, tell }: StepOptions) {
  // The model may name a key itself, which a picture or a guess has given it.
  const last = step.messages.findLastIndex(({ role }) => role === 'assistant');
  const messages = step.messages.map((message, place) => (place === last ? hide(message) : message));
  const said = takeSteers();
  if (said.length === 0) return { messages };
  const message = steeringMessage(said);
  remember([message]);
  tell({ type: 'steer', ids: said.map(({ id }) => id) });
  return { messages: [...messages, message] };
}

function countCall(clock: TurnClock, outcome: CallOutcome, ms: number): void {
  clock.modelMs += ms;
  if (outcome === 'error' || outcome === 'timeout') clock.llmErrors++;
  if (outcome === 'timeout') clock.llmTimeouts++;
}

/** Step by step: the window counts along, and those before a failure or a stop are paid for too. */
function countUsage(usage: LanguageModelUsage, model: string, { acc, tell }: StepOptions): void {
  const { inputTokens = 0, outputTokens = 0 } = usage;
  const cachedInputTokens = usage.inputTokenDetails.cacheReadTokens ?? 0;
  acc.usage.input += inputTokens;
  acc.usage.output += outputTokens;
  acc.usage.cached += cachedInputTokens;
  tell({ type: 'usage', inputTokens, outputTokens, cachedInputTokens, model });
}

function mapStreamEvent(part: TextStreamPart<ToolSet>, options: StepOptions): void {
  const { acc, clock, tell } = options;
  switch (part.type) {
    case 'text-delta':
      acc.text += part.text;
      tell({ type: 'text', delta: part.text });
      break;
    case 'reasoning-delta':
      tell({ type: 'reasoning', delta: part.text });
      break;
    case 'tool-call':
      clock.toolStart(part.toolCallId);
      tell({ type: 'tool_call', callId: part.toolCallId, name: part.toolName, input: part.input });
      break;
    case 'tool-result':
    case 'tool-error': {
      // A tool fails by throwing. The guards around it answer an object with an error.
      const ok = part.type === 'tool-result' && fieldOf(part.output, 'error') === undefined;
      const entry = { name: part.toolName, ok };
      const output = part.type === 'tool-result' ? part.output : messageOf(part.error);
      clock.toolEnd(part.toolCallId);
      acc.toolLog.push(entry);
      tell({ type: 'tool_result', callId: part.toolCallId, ...entry, output });
      break;
    }
    case 'finish':
      // The service has hung up in the middle of its answer as if that were whole.
      if (part.finishReason === 'interrupted')
        noteFailure(new ModelFailure('network', 'The answer broke off'), options);
      else acc.finishReason = part.finishReason;
      break;
    case 'error':
      noteFailure(part.error, options);
      break;
  }
}

/** When a later step's request is refused, the stream ends without a finish part. */
function noteFailure(failure: unknown, { acc, humanize, tell }: StepOptions): void {
  acc.finishReason = 'error';
  const { kind = 'other', text } = humanize(failure);
  acc.error = { kind, text };
  tell({ type: 'error', message: text });
}
