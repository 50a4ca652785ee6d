import { wrapLanguageModel } from 'ai';
import { afterAwake } from '../../../common/waiting/sleep.ts';
import type { Model, ModelStreamPart } from '../model.ts';
import { ModelFailure } from '../model-errors.ts';
import { getQualitySettings } from '../quality-settings.ts';

class LlmTimeoutError extends ModelFailure {
  readonly ms: number;
  constructor(ms: number) {
    super('timeout', `模型调用超过 ${Math.ceil(ms / 1000)} 秒没有完成,已停下(LLM call timeout)`);
    this.name = 'LlmTimeoutError';
    this.ms = ms;
  }
}

export type CallOutcome = 'ok' | 'error' | 'timeout' | 'aborted';

export interface CallTimeoutOptions {
  /** Told once for each request. */
  onOutcome?(outcome: CallOutcome, ms: number): void;
}

/** Limits each streamed answer, from its request to its last piece. */
export function withCallTimeout(model: Model, options: CallTimeoutOptions = {}): Model {
  return wrapLanguageModel({
    model,
    middleware: {
      async wrapStream({ params }) {
        const call = beginCall(options, params.abortSignal);
        try {
          const result = await model.doStream({ ...params, abortSignal: call.signal });
          return { ...result, stream: watched(result.stream, call) };
        } catch (error) {
          throw call.fail(error);
        }
      },
    },
  });
}

function beginCall({ onOutcome }: CallTimeoutOptions, callers: AbortSignal | undefined) {
  const ms = getQualitySettings().llmCallTimeoutMs ?? 120_000;
  const started = performance.now();
  const late = new AbortController();
  const stopClock = afterAwake(ms, () => late.abort(new LlmTimeoutError(ms)));
  let ended = false;

  function end(outcome: CallOutcome): void {
    if (ended) return;
    ended = true;
    stopClock();
    onOutcome?.(outcome, performance.now() - started);
  }

  /** Answers what is to be thrown. */
  function fail(error: unknown): unknown {
    end(late.signal.aborted ? 'timeout' : callers?.aborted ? 'aborted' : 'error');
    return late.signal.aborted ? new LlmTimeoutError(ms) : error;
  }

  return { signal: callers ? AbortSignal.any([callers, late.signal]) : late.signal, end, fail };
}

function watched(stream: ReadableStream<ModelStreamPart>, call: ReturnType<typeof beginCall>) {
  const reader = stream.getReader();
  let outcome: CallOutcome = 'ok';
  return new ReadableStream<ModelStreamPart>({
    async pull(output) {
      const read = await reader.read().catch((error: unknown) => {
        throw call.fail(error);
      });
      if (read.done) {
        call.end(outcome);
        return output.close();
      }
      if (read.value.type === 'error') outcome = 'error';
      output.enqueue(read.value);
    },
    cancel(reason) {
      call.end('aborted');
      return reader.cancel(reason);
    },
  });
}
