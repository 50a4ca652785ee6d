import { wrapLanguageModel } from 'ai';
import type { Model, ModelStreamPart } from '../model.ts';
import { mayOpenDsml, parseDsmlCalls, type WrittenCall } from './dsml.ts';

type Generated = Awaited<ReturnType<Model['doGenerate']>>;
type Output = TransformStreamDefaultController<ModelStreamPart>;

/** Turns the tool calls that the model writes into its text into real ones. */
export function withToolCallRecovery(model: Model): Model {
  return wrapLanguageModel({
    model,
    middleware: {
      wrapGenerate: async ({ doGenerate }) => recoverDsmlResult(await doGenerate()),
      async wrapStream({ doStream }) {
        const result = await doStream();
        return { ...result, stream: result.stream.pipeThrough(dsmlRecoveryStream()) };
      },
    },
  });
}

let recovered = 0;

const asToolCall = (call: WrittenCall) => ({
  type: 'tool-call' as const,
  toolCallId: `dsml-${Date.now().toString(36)}-${(recovered++).toString(36)}`,
  ...call,
});

function recoverDsmlResult(result: Generated): Generated {
  let found = false;
  const content = result.content.flatMap((part): Generated['content'] => {
    const parsed = part.type === 'text' ? parseDsmlCalls(part.text) : undefined;
    if (!parsed) return [part];
    found = true;
    const calls = parsed.calls.map(asToolCall);
    return parsed.prefix.trim() ? [{ type: 'text', text: parsed.prefix }, ...calls] : calls;
  });
  return found
    ? { ...result, content, finishReason: { ...result.finishReason, unified: 'tool-calls' } }
    : result;
}

/** Text passes at once; only what may be the markup is held back until that is known. */
export function dsmlRecoveryStream(): TransformStream<ModelStreamPart, ModelStreamPart> {
  let held = '';
  let id = 'txt-0';
  let found = false;

  function release(delta: string, output: Output): void {
    if (delta) output.enqueue({ type: 'text-delta', id, delta });
  }

  function take(delta: string, output: Output): void {
    const text = held + delta;
    let start = text.indexOf('<');
    while (start >= 0 && !mayOpenDsml(text.slice(start, start + 8))) start = text.indexOf('<', start + 1);
    held = start < 0 ? '' : text.slice(start);
    release(start < 0 ? text : text.slice(0, start), output);
  }

  /** Answers whether there were calls, before which the text has been ended. */
  function flush(output: Output): boolean {
    const parsed = parseDsmlCalls(held);
    release(parsed ? parsed.prefix : held, output);
    held = '';
    if (!parsed) return false;
    output.enqueue({ type: 'text-end', id });
    for (const call of parsed.calls) output.enqueue(asToolCall(call));
    found = true;
    return true;
  }

  return new TransformStream({
    transform(part, output) {
      if (part.type === 'text-delta') {
        id = part.id;
        take(part.delta, output);
      } else if (part.type === 'text-end') {
        if (!flush(output)) output.enqueue(part);
      } else if (part.type === 'finish') {
        flush(output);
        const goesOn = found && part.finishReason.unified === 'stop';
        output.enqueue(
          goesOn ? { ...part, finishReason: { ...part.finishReason, unified: 'tool-calls' } } : part,
        );
      } else output.enqueue(part);
    },
    flush: (output) => void flush(output),
  });
}
