import { isJsonObject } from '../../../shared/as-object.ts';

type Known<Value> = Exclude<Value, null | undefined>;

/** The parts of an answer that are read without asking. The first entry of a list stands for all of them. */
export type Example<Answer> = Answer extends readonly (infer Entry)[]
  ? readonly Example<Entry>[]
  : Answer extends object
    ? { readonly [Name in keyof Answer]?: Example<Known<Answer[Name]>> }
    : Answer extends string
      ? string
      : Answer extends number
        ? number
        : never;

/** Whether an answer has all that its example has. */
export function resembles(answer: unknown, example: unknown): boolean {
  if (Array.isArray(example)) {
    const [entry] = example;
    return Array.isArray(answer) && (entry === undefined || answer.every((one) => resembles(one, entry)));
  }
  if (!isJsonObject(example)) return typeof answer === typeof example;
  return (
    isJsonObject(answer) && Object.entries(example).every(([name, part]) => resembles(answer[name], part))
  );
}
