import { isJsonObject } from '../../../shared/as-object.ts';

export type Fields = Record<string, unknown>;

/** The record under this name, for reading and changing. */
export function recordIn(parent: Fields | undefined, name: string): Fields | undefined {
  const value = parent && Object.hasOwn(parent, name) ? parent[name] : undefined;
  return isJsonObject(value) ? value : undefined;
}

export const listIn = (parent: Fields | undefined, name: string): Fields[] => {
  const value = parent?.[name];
  return Array.isArray(value) ? value : [];
};

export const textIn = (parent: Fields | undefined, name: string): string => {
  const value = parent?.[name];
  return typeof value === 'string' ? value : '';
};
