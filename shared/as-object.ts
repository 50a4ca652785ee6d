export type JsonObject = Record<string, unknown>;

export const isJsonObject = (value: unknown): value is JsonObject =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** The fields of something read from outside; null for lists and everything else that has none. */
export const asObject = (value: unknown): JsonObject | null => (isJsonObject(value) ? value : null);

/** One field of something that may be anything, such as what a model gives a tool. */
export const fieldOf = (value: unknown, name: string): unknown => asObject(value)?.[name];

export const textOrEmpty = (value: unknown): string => (typeof value === 'string' ? value : '');

/** Ids are keys of plain records, where one like `constructor` would find something else. */
export const isUsableId = (id: unknown): id is string => typeof id === 'string' && !(id in Object.prototype);
