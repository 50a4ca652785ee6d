export type Fields = Record<string, unknown>;

export const isFields = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** The record under this name, for reading and changing. */
export function recordIn(parent: Fields | undefined, name: string): Fields | undefined {
  const value = parent && Object.hasOwn(parent, name) ? parent[name] : undefined;
  return isFields(value) ? value : undefined;
}

export const listIn = (parent: Fields | undefined, name: string): Fields[] => {
  const value = parent?.[name];
  return Array.isArray(value) ? value : [];
};

export const textIn = (parent: Fields | undefined, name: string): string => {
  const value = parent?.[name];
  return typeof value === 'string' ? value : '';
};
