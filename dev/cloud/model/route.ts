/*
 * Answers two addresses: the list of models and the chat completions. A completion first has the
 * markers in its messages and tools expanded. With `cloud.model` set, `passOn` then sends it to
 * the real model; otherwise `describeCall` sums it up, the script picks an answer, and
 * `streamAnswer` or `plainAnswer` tells it. Code that has dealt with the response itself returns
 * `written`, while refusals are thrown. Both ways report token counts through the same `count`
 * closure, which books them under the signed-in user.
 */
import { randomUUID } from 'node:crypto';
import type { ServerResponse } from 'node:http';
import type { User } from '../accounts/accounts.ts';
import type { Cloud } from '../cloud.ts';
import { goneSignal } from '../control/watch.ts';
import { type Call, Refusal, Reply, type Routes, type Said, written } from '../http/router.ts';
import { expandPrompts, expandToolTexts } from './markers.ts';
import type { PromptData } from './prompt-data.ts';
import type { ModelAnswer, ModelCall, ModelScript } from './script.ts';
import { askUpstream, type ModelSource, seeingModel } from './upstream.ts';

interface Message {
  role: string;
  content?: string | null | { type: string; text?: string }[];
  tool_calls?: { id: string; function: { name: string } }[];
  tool_call_id?: string;
}

interface Usage {
  prompt_tokens?: number;
  completion_tokens?: number;
  prompt_cache_hit_tokens?: number;
}

/** The one address that all model calls go to, with a real model behind it or the scripted one. */
export function modelRoute(cloud: Cloud, script: ModelScript): Routes {
  // With no real model, the entries of the list carry the scripted hint in place of their own, and
  // the vision models come from the settings.
  return {
    'GET /api/llm/models': cloud.accounts.signedIn(({ locale }) => ({
      models: catalogue.map(({ hint, ...model }) => ({
        ...model,
        hint: (cloud.model ? hint : texts.scripted)[locale],
        available: true,
      })),
      defaultModel: cloud.settings.defaultModel,
      visionModels: cloud.model ? [seeingModel] : cloud.settings.visionModels,
      quality: cloud.settings.quality,
    })),

    'POST /api/llm/v1/chat/completions': cloud.accounts.signedIn(async (call, user) => {
      // Taken before the work begins, so the booked `ms` covers the wait for the model and the
      // whole stream.
      const began = cloud.now();
      // A marker that can't be expanded is refused here, while the response can still carry a 400.
      const { messages, prompts } = expandMessages(call.body.messages);
      const body = { ...call.body, messages, tools: expandToolTexts(call.body.tools) };
      // One signal serves both ways: it aborts the fetch to the real model, or the holds and
      // pauses of a script.
      const gone = goneSignal(call.response);
      const count = (usage: Usage | undefined) => recordUse(cloud, call, user, usage, began);
      if (cloud.model) return passOn(cloud.model, body, call.response, gone, count);
      const asked = describeCall(call, messages, prompts);
      // `answerTo` moves the matching rule on by one answer, so it may be called only once for a
      // request.
      const answer = script.answerTo(asked);
      // Thrown before a header is written, so the client gets the real status. Nothing is counted
      // for such a call.
      if (answer.error) throw refusalOf(answer.error);
      const telling: Telling = { script, answer, asked, response: call.response, gone, count };
      return call.body.stream === true ? streamAnswer(telling) : plainAnswer(telling);
    }),
  };
}

/**
 * The outer `id` is the name used in requests; the `id` inside `hint` is the Indonesian text.
 */
const catalogue = [
  {
    id: 'deepseek-flash',
    label: 'DeepSeek Flash',
    vendor: 'deepseek',
    hint: {
      zh: '快，适合大多数改动',
      en: 'Fast, right for most changes',
      id: 'Cepat, cocok untuk kebanyakan perubahan',
    },
  },
  {
    id: 'deepseek-v4-pro',
    label: 'DeepSeek V4 Pro',
    vendor: 'deepseek',
    hint: {
      zh: '想得更深，适合难题',
      en: 'Thinks longer, for hard problems',
      id: 'Berpikir lebih dalam, untuk soal sulit',
    },
  },
];

/**
 * Expands markers in system and user messages and gathers their data in message order for
 * `describeCall`. Assistant and tool messages pass untouched, so a marker that turns up in a
 * tool's output stays plain text.
 */
function expandMessages(value: unknown): {
  messages: Message[];
  prompts: { role: string; data: PromptData }[];
} {
  if (!Array.isArray(value) || value.length === 0) throw new Refusal(400, 'messages are missing');
  const prompts: { role: string; data: PromptData }[] = [];
  const expand = (role: string, text: string) => {
    const { text: expanded, found } = expandPrompts(text, role);
    prompts.push(...found.map((data) => ({ role, data })));
    return expanded;
  };
  const messages = (value as Message[]).map((message) => {
    if (message.role !== 'system' && message.role !== 'user') return message;
    const { role, content } = message;
    if (typeof content === 'string') return { ...message, content: expand(role, content) };
    if (!Array.isArray(content)) return message;
    // Parts without `text`, such as pictures, are kept as they are.
    return {
      ...message,
      content: content.map((part) =>
        part.text === undefined ? part : { ...part, text: expand(role, part.text) },
      ),
    };
  });
  return { messages, prompts };
}

/** Words added while the agent works belong to the turn that is running. */
const steering = '【用户在你干活时补充】';

function describeCall(
  call: Call,
  messages: Message[],
  prompts: { role: string; data: PromptData }[],
): ModelCall {
  const calls = messages.flatMap(({ tool_calls }) => tool_calls ?? []);
  // A tool message carries only the id of its call, so the tool's name is looked up in the
  // assistant messages that asked for it.
  const toolNames = new Map(calls.map(({ id, function: { name } }) => [id, name]));
  const history = messages.map(({ role, content, tool_call_id = '' }) => ({
    role,
    text: plainText(content),
    tool: toolNames.get(tool_call_id),
  }));
  // Steering doesn't start a new turn. For system, user, assistant, tool, steering, `asked` is 1
  // and the step is 1; if steering counted, `asked` would be 4 and the step would fall back to 0.
  // With no user message it is -1, and the step counts all assistant messages.
  const asked = history.findLastIndex(({ role, text }) => role === 'user' && !text.startsWith(steering));
  // `prompt` is the first system prompt but `scenario` the last hint, so the newest hint wins.
  // `text` takes the newest user message, steering included.
  return {
    prompt: prompts.find(({ role }) => role === 'system')?.data ?? null,
    scenario: prompts.findLast(({ data }) => data.kind === 'hint')?.data.scenario as string | undefined,
    project: call.headers['x-tova-project'] as string | undefined,
    model: String(call.body.model),
    step: history.slice(asked + 1).filter(({ role }) => role === 'assistant').length,
    text: history.findLast(({ role }) => role === 'user')?.text ?? '',
    history,
    turnStart: asked,
    hasTools: Array.isArray(call.body.tools),
  };
}

/**
 * Missing content becomes an empty string and a part without text an empty line, so `usageFor` can
 * add up lengths without checks.
 */
const plainText = (content: Message['content']): string =>
  typeof content === 'string' ? content : (content ?? []).map((part) => part.text ?? '').join('\n');

function recordUse(cloud: Cloud, call: Call, user: User, usage: Usage | undefined, began: number) {
  // A stream that ended before its counts came leaves no entry at all, rather than one with zeros.
  if (!usage) return;
  const header = (name: string) => call.headers[name] as string | undefined;
  // The model booked is the id the client asked for, not the vendor's id that `askUpstream` puts
  // in its place.
  cloud.usage.addCall({
    at: began,
    user: user.id,
    project: header('x-tova-project'),
    app: header('x-tova-app'),
    name: decodeName(header('x-tova-project-name')),
    model: String(call.body.model),
    input: usage.prompt_tokens ?? 0,
    output: usage.completion_tokens ?? 0,
    cached: usage.prompt_cache_hit_tokens ?? 0,
    ms: cloud.now() - began,
  });
}

/**
 * A name that isn't valid percent-encoding, such as `50% off`, makes `decodeURIComponent` throw
 * and is then kept as it came.
 */
function decodeName(name: string | undefined): string | undefined {
  try {
    return name && decodeURIComponent(name);
  } catch {
    return name;
  }
}

// ── The real model ───────────────────────────────────────────────────────

async function passOn(
  source: ModelSource,
  body: Record<string, unknown>,
  response: ServerResponse,
  gone: AbortSignal,
  count: (usage: Usage | undefined) => void,
) {
  let answer: Response;
  try {
    answer = await askUpstream(source, body, gone);
  } catch {
    // The client's own leaving aborts the fetch too; then nobody is left to read a 502.
    if (gone.aborted) return written;
    throw new Refusal(502, texts.unreachable);
  }
  // Refusals have to be settled before `writeHead` below, after which the status is fixed at 200.
  if (!answer.ok) throw await refusalFrom(answer);
  const type = answer.headers.get('content-type') ?? 'application/json';
  if (!type.startsWith('text/event-stream')) {
    const text = await answer.text();
    count((JSON.parse(text) as { usage?: Usage }).usage);
    return new Reply(200, { 'content-type': 'application/json' }, text);
  }
  response.writeHead(200, eventStream);
  const lines = lastUsage();
  try {
    for await (const part of answer.body ?? []) {
      // The reader only looks for counts; the bytes go on unchanged, wherever the chunks happen to
      // be split.
      lines.read(part);
      response.write(part);
    }
    response.end();
  } catch {
    response.destroy(); // cut here as it was cut there
  }
  // Reached after a broken stream as well, so counts that came before the break are still booked.
  count(lines.usage());
  return written;
}

/** The model's own 401 speaks of its key; passed on as it is, it would sign the person out. */
async function refusalFrom(answer: Response): Promise<Refusal> {
  if (answer.status === 401 || answer.status === 403) return new Refusal(400, texts.key);
  const text = await answer.text();
  const retryAfter = answer.headers.get('retry-after');
  return new Refusal(answer.status, messageOf(text) ?? `HTTP ${answer.status}`, {
    headers: retryAfter ? { 'retry-after': retryAfter } : {},
  });
}

/**
 * Takes the message from the JSON, or the first 300 characters when the text can't be read that
 * way. An empty body gives undefined, and `refusalFrom` then falls back to the bare status.
 */
function messageOf(text: string): string | undefined {
  try {
    return JSON.parse(text).error.message;
  } catch {
    return text.slice(0, 300) || undefined;
  }
}

/** Finds the counts in a stream of events that passes by. */
function lastUsage() {
  // With `stream: true` the decoder holds back a character whose bytes are split over two chunks.
  const decoder = new TextDecoder();
  let open = '';
  let usage: Usage | undefined;
  return {
    read(part: Uint8Array) {
      const lines = (open + decoder.decode(part, { stream: true })).split('\n');
      // What follows the last newline may be half a line, so it waits for the next chunk. After
      // `data: {"us` and then `age":{}}` with a newline, the event is parsed once, whole.
      open = lines.pop() ?? '';
      for (const line of lines) {
        // The search for `"usage"` saves parsing the other events, and `?? usage` keeps earlier
        // counts when a later event has `usage: null`.
        if (line.startsWith('data:') && line.includes('"usage"')) usage = usageOf(line.slice(5)) ?? usage;
      }
    },
    usage: () => usage,
  };
}

function usageOf(text: string): Usage | undefined {
  try {
    return JSON.parse(text).usage ?? undefined;
  } catch {
    return undefined;
  }
}

// ── The scripted model ───────────────────────────────────────────────────

const eventStream = { 'content-type': 'text/event-stream; charset=utf-8', 'cache-control': 'no-cache' };

function refusalOf({ status, message, retryAfterSeconds }: NonNullable<ModelAnswer['error']>): Refusal {
  const usual: Record<number, string> = {
    401: 'token expired',
    402: 'Insufficient Balance',
    429: 'Too Many Requests',
    500: 'Internal Server Error',
  };
  const headers: Record<string, string> =
    retryAfterSeconds === undefined ? {} : { 'retry-after': String(retryAfterSeconds) };
  // The script's own message comes first, then the usual one; a status outside the table, such as
  // 503, reads `HTTP 503`.
  return new Refusal(status, message ?? usual[status] ?? `HTTP ${status}`, { headers });
}

/** Where a script tells no counts, four characters are one token. */
function usageFor(answer: ModelAnswer, call: ModelCall, said: number): Usage {
  // The history holds the expanded prompts, so the estimate covers the full system prompt and not
  // the short marker. Five characters said make `ceil(5 / 4)`, 2 tokens.
  const read = call.history.reduce((sum, message) => sum + message.text.length, 0);
  return {
    prompt_tokens: answer.usage?.input ?? Math.ceil(read / 4),
    completion_tokens: answer.usage?.output ?? Math.ceil(said / 4),
    prompt_cache_hit_tokens: answer.usage?.cached ?? 0,
  };
}

const finishOf = (answer: ModelAnswer) => answer.finish ?? (answer.tools?.length ? 'tool_calls' : 'stop');

/**
 * Ids that the script doesn't give are new on each run, so an answer's calls must be made once and
 * reused. A string `input` goes out as it is, even if it isn't JSON.
 */
const toolCallsOf = (answer: ModelAnswer) =>
  (answer.tools ?? []).map(({ id, name, input }) => ({
    id: id ?? `call_${randomUUID()}`,
    type: 'function',
    function: { name, arguments: typeof input === 'string' ? input : JSON.stringify(input) },
  }));

/** A scripted answer on its way to whoever asked. */
interface Telling {
  script: ModelScript;
  answer: ModelAnswer;
  asked: ModelCall;
  response: ServerResponse;
  gone: AbortSignal;
  count(usage: Usage): void;
}

const headOf = (object: string, { model }: ModelCall) => ({
  id: `chatcmpl-${randomUUID()}`,
  object,
  created: Math.floor(Date.now() / 1000),
  model,
});

async function streamAnswer({ script, answer, asked, response, gone, count }: Telling) {
  response.writeHead(200, eventStream);
  response.flushHeaders();
  // Made once, so all chunks of the stream share one id and time.
  const head = headOf('chat.completion.chunk', asked);
  const write = (data: object) => response.write(`data: ${JSON.stringify({ ...head, ...data })}\n\n`);
  const say = (delta: object, finish_reason: string | null = null) =>
    write({ choices: [{ index: 0, delta, finish_reason }] });
  const pace = answer.pieceMs ?? 0;
  let said = 0;

  say({ role: 'assistant' });
  for await (const piece of script.pieces(answer.reasoning, pace, gone)) {
    said += piece.length;
    say({ reasoning_content: piece });
  }
  for await (const piece of script.pieces(answer.text, pace, gone)) {
    said += piece.length;
    say({ content: piece });
  }
  for (const [index, tool] of toolCallsOf(answer).entries()) {
    const { arguments: input } = tool.function;
    // Arguments go out in two fragments that the client joins by `index`; the id and name come
    // with the first alone. `{"a":1}` has 7 characters and splits into `{"a"` and `:1}`.
    const half = Math.ceil(input.length / 2);
    said += input.length;
    say({
      tool_calls: [{ index, ...tool, function: { ...tool.function, arguments: input.slice(0, half) } }],
    });
    say({ tool_calls: [{ index, function: { arguments: input.slice(half) } }] });
  }
  // `pieces` just stops when the client leaves, so the loops above end as if all had been said.
  // Without this check the call would be counted.
  if (gone.aborted) return written;
  if (answer.breaksOff === 'silent') return written; // the client's patience has to end it
  if (answer.breaksOff === 'cut') {
    // Ending the socket leaves the body without its last chunk, so the client's read fails.
    // `closed` below ends the body properly, but without a finish reason or `[DONE]`.
    response.socket?.end();
    return written;
  }
  if (answer.breaksOff === 'closed') {
    response.end();
    return written;
  }
  if (answer.breaksOff) {
    response.end(`data: ${JSON.stringify({ error: { message: answer.breaksOff.error } })}\n\n`);
    return written;
  }
  // Waits until all is said, since `said` sums reasoning, text and tool input.
  const usage = usageFor(answer, asked, said);
  count(usage);
  say({}, finishOf(answer));
  write({ choices: [], usage });
  response.end('data: [DONE]\n\n');
  return written;
}

async function plainAnswer({ script, answer, asked, response, gone, count }: Telling) {
  const join = async (parts: ModelAnswer['text']) => {
    let text = '';
    for await (const piece of script.pieces(parts, answer.pieceMs ?? 0, gone)) text += piece;
    return text;
  };
  const reasoning = await join(answer.reasoning);
  const content = await join(answer.text);
  if (gone.aborted || answer.breaksOff === 'silent') return written;
  // No header has gone out yet, so both breaks look the same here: a connection that closes
  // without an answer.
  if (answer.breaksOff === 'cut' || answer.breaksOff === 'closed') {
    response.destroy();
    return written;
  }
  // Nothing is written so far, so the error can be a real 500 here, where a stream has to send it
  // as an event.
  if (answer.breaksOff) throw new Refusal(500, answer.breaksOff.error);
  const usage = usageFor(answer, asked, reasoning.length + content.length);
  count(usage);
  const tool_calls = toolCallsOf(answer);
  // An empty `reasoning` or a count of 0 spreads to nothing, so those fields are absent rather
  // than empty.
  return {
    ...headOf('chat.completion', asked),
    choices: [
      {
        index: 0,
        message: {
          role: 'assistant',
          content,
          ...(reasoning && { reasoning_content: reasoning }),
          ...(tool_calls.length && { tool_calls }),
        },
        finish_reason: finishOf(answer),
      },
    ],
    usage,
  };
}

/**
 * `satisfies` checks each entry as a `Said` but keeps the entry names, so a misspelt one doesn't
 * compile.
 */
const texts = {
  scripted: {
    zh: '未接入模型，由本机云端按脚本回答',
    en: 'No model connected: scripted answers',
    id: 'Belum ada model: jawaban dari skrip',
  },
  unreachable: {
    zh: '连不上模型服务，检查网络后再试',
    en: "The model can't be reached. Check your network and try again",
    id: 'Model tidak dapat dihubungi. Periksa jaringan lalu coba lagi',
  },
  key: {
    zh: '模型服务不接受 DEEPSEEK_API_KEY 里的密钥（invalid api key）',
    en: 'The model refused the key in DEEPSEEK_API_KEY (invalid api key)',
    id: 'Model menolak kunci di DEEPSEEK_API_KEY (invalid api key)',
  },
} satisfies Record<string, Said>;
