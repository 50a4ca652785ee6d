import { isJsonObject, type JsonObject } from '../../shared/as-object.ts';

/** The first step of checking a stored document: throws for `null`, a list or a single value. */
export function asJsonObject(value: unknown): JsonObject {
  if (!isJsonObject(value)) throw new Error('no JSON object');
  return value;
}

/** The entries of a list; none for anything else. */
export const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

export const textsOf = (value: unknown): string[] => listOf(value).filter((item) => typeof item === 'string');

export const objectsOf = (value: unknown): JsonObject[] => listOf(value).filter(isJsonObject);

export const textOrNull = (value: unknown): string | null => (typeof value === 'string' ? value : null);
