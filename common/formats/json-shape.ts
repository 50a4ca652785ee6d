import { isJsonObject, type JsonObject } from '../../shared/as-object.ts';

/** The first step of checking a stored document: throws for `null`, a list or a single value. */
export function asJsonObject(value: unknown): JsonObject {
  if (!isJsonObject(value)) throw new Error('no JSON object');
  return value;
}

/** The texts of a list; none for anything else. */
export const textsOf = (value: unknown): string[] =>
  Array.isArray(value) ? value.filter((item) => typeof item === 'string') : [];
