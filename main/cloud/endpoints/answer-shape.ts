import { isJsonObject } from '../../../shared/as-object.ts';

type Known<Value> = Exclude<Value, null | undefined>;

/** The parts of an answer that are read without asking. The first entry of a list stands for all of them. */
export type AnswerShape<Answer> = Answer extends readonly (infer Entry)[]
  ? readonly AnswerShape<Entry>[]
  : Answer extends object
    ? { readonly [Name in keyof Answer]?: AnswerShape<Known<Answer[Name]>> }
    : Answer extends string
      ? string
      : Answer extends number
        ? number
        : never;

/** Whether an answer has all that its shape has. */
export function resembles(answer: unknown, shape: unknown): boolean {
  if (Array.isArray(shape)) {
    const [entry] = shape;
    return Array.isArray(answer) && (entry === undefined || answer.every((one) => resembles(one, entry)));
  }
  if (!isJsonObject(shape)) return typeof answer === typeof shape;
  return isJsonObject(answer) && Object.entries(shape).every(([name, part]) => resembles(answer[name], part));
}
