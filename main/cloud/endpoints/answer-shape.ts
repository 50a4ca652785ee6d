import { isJsonObject, type JsonObject } from '../../../shared/as-object.ts';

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
  /** An empty one stands in for what is missing. */
  readonly isFilled: boolean;

  constructor(shape: Shape, isFilled: boolean) {
    this.shape = shape;
    this.isFilled = isFilled;
  }
}

/** A part that the cloud may leave out, or anything within it: an empty one stands in for what is missing. */
export const mayLack = <Shape>(shape: Shape): MayLack<Shape> => new MayLack(shape, true);

/** A part that says something by being there: what is missing or of another form is left out. */
export const ifTold = <Shape>(shape: Shape): MayLack<Shape> => new MayLack(shape, false);

const emptyOf = (shape: unknown) => (Array.isArray(shape) ? [] : isJsonObject(shape) ? {} : shape);

/** The stores write whole numbers as text, and the cloud may hand them on as they are. */
const asNumber = (given: unknown) =>
  typeof given === 'string' && /^\d+$/.test(given) ? Number(given) : given;

/** The answer with all that its shape has; undefined when it is of another form. */
export function completed(answer: unknown, shape: unknown, isLenient = false): unknown {
  if (shape instanceof MayLack) return completed(answer, shape.shape, shape.isFilled);
  const given = isLenient ? (answer ?? emptyOf(shape)) : answer;
  if (Array.isArray(shape)) {
    const entries = Array.isArray(given) && given.map((entry) => completed(entry, shape[0], isLenient));
    return entries && !entries.includes(undefined) ? entries : undefined;
  }
  if (!isJsonObject(shape)) {
    const value = typeof shape === 'number' ? asNumber(given) : given;
    return typeof value === typeof shape ? value : undefined;
  }
  if (!isJsonObject(given)) return undefined;
  const whole = { ...given };
  for (const [name, part] of Object.entries(shape)) {
    whole[name] = completed(given[name], part, isLenient);
    const isNeeded = !(part instanceof MayLack) || part.isFilled;
    if (isNeeded && whole[name] === undefined) return undefined;
  }
  return whole;
}

/** Without the fields that have another form than these. What isn't among these stays as it is. */
export function withSoundFields<Given extends object>(given: Given, shapes: JsonObject): Given {
  const fields = Object.entries(given).map(
    ([name, field]) => [name, Object.hasOwn(shapes, name) ? completed(field, shapes[name]) : field] as const,
  );
  return Object.fromEntries(fields.filter(([, field]) => field !== undefined)) as Given;
}

/** Whether an answer has all that its shape has. */
export const resembles = (answer: unknown, shape: unknown): boolean => completed(answer, shape) !== undefined;
