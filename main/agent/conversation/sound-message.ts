import { isJsonObject } from '../../../shared/as-object.ts';
import type { AssistantMessage, ChatMessage, UserMessage } from '../../../shared/records/chat-message.ts';

type Shape = (value: unknown) => boolean;

const text: Shape = (value) => typeof value === 'string';
const number: Shape = (value) => typeof value === 'number';
const flag: Shape = (value) => typeof value === 'boolean';
const maybe =
  (shape: Shape): Shape =>
  (value) =>
    value === undefined || shape(value);
const listOf =
  (shape: Shape): Shape =>
  (value) =>
    Array.isArray(value) && value.every(shape);
const having =
  (fields: Record<string, Shape>): Shape =>
  (value) =>
    isJsonObject(value) && Object.entries(fields).every(([name, shape]) => shape(value[name]));

const texts = listOf(text);
const flow = having({ name: text, status: text, detail: maybe(text), cause: maybe(text) });
const game = having({ genre: text, controls: text, session: text, references: texts, theme: maybe(text) });

type Detail = Exclude<keyof UserMessage | keyof AssistantMessage, keyof ChatMessage>;

const details: Record<Detail, Shape> = {
  productTurnId: text,
  changeScope: text,
  author: text,
  steer: text,
  images: texts,
  files: listOf(having({ path: text, name: text, size: number })),
  turnOutcome: text,
  failureKind: text,
  repairTimeout: flag,
  unchanged: flag,
  unfinished: text,
  tools: listOf(having({ name: text, ok: flag })),
  acceptance: having({ status: text, flows: listOf(flow) }),
  checks: listOf(having({ kind: text, ok: flag, output: maybe(text), files: maybe(texts) })),
  sha: text,
  shots: texts,
  model: text,
  usage: having({ input: number, output: number }),
  ask: having({ question: text, options: texts }),
  action: having({ kind: text, reason: text, platform: maybe(text) }),
  brief: having({
    audience: text,
    job: text,
    flow: text,
    mustHave: texts,
    monetization: text,
    login: text,
    notes: maybe(text),
    game: maybe(game),
  }),
  madeFiles: texts,
  rating: number,
};

const shapes = new Map<string, Shape>(Object.entries(details));

/** Leaves out the details that have a wrong shape. The words stay, and so do fields that this version doesn't know. */
export function soundMessage(message: ChatMessage): ChatMessage {
  const wrong = Object.entries(message).filter(
    ([name, value]) => value !== undefined && shapes.get(name)?.(value) === false,
  );
  if (wrong.length === 0) return message;
  const sound = { ...message };
  for (const [name] of wrong) Reflect.deleteProperty(sound, name);
  return sound;
}
