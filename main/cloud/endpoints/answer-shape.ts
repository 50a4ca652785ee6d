import { isJsonObject } from '../../../shared/as-object.ts';

type Known<Value> = Exclude<Value, null | undefined>;

/** The parts of an answer that are read without asking. The first entry of a list stands for all of them. */
export type AnswerShape<Answer> =
  | MayLack<AnswerShape<Answer>>
  | (Answer extends readonly (infer Entry)[]
      ? readonly AnswerShape<Entry>[]
      : Answer extends object
        ? { readonly [Name in keyof Answer]?: AnswerShape<Known<Answer[Name]>> }
        : Answer extends string
          ? string
          : Answer extends number
            ? number
            : never);

class MayLack<Shape> {
  readonly shape: Shape;

  constructor(shape: Shape) {
    this.shape = shape;
  }
}

/** A part that the cloud may leave out, or anything within it: an empty one stands in for what is missing. */
export const mayLack = <Shape>(shape: Shape): MayLack<Shape> => new MayLack(shape);

const emptyOf = (shape: unknown) => (Array.isArray(shape) ? [] : isJsonObject(shape) ? {} : shape);

/** The answer with all that its shape has; undefined when it is of another form. */
export function completed(answer: unknown, shape: unknown, isLenient = false): unknown {
  if (shape instanceof MayLack) return completed(answer, shape.shape, true);
  const given = isLenient ? (answer ?? emptyOf(shape)) : answer;
  if (Array.isArray(shape)) {
    const entries = Array.isArray(given) && given.map((entry) => completed(entry, shape[0], isLenient));
    return entries && !entries.includes(undefined) ? entries : undefined;
  }
  if (!isJsonObject(shape)) return typeof given === typeof shape ? given : undefined;
  if (!isJsonObject(given)) return undefined;
  const parts = Object.entries(shape).map(([name, part]) => [name, completed(given[name], part, isLenient)]);
  return parts.some(([, part]) => part === undefined)
    ? undefined
    : { ...given, ...Object.fromEntries(parts) };
}

/** Whether an answer has all that its shape has. */
export const resembles = (answer: unknown, shape: unknown): boolean => completed(answer, shape) !== undefined;
