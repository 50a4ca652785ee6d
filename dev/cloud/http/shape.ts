import { isJsonObject } from '../../../shared/as-object.ts';

/** What a stored value must look like: a type, a list of one shape, or fields. `*` stands for every field. */
export type Shape = 'string' | 'number' | 'boolean' | [Shape] | { [field: string]: Shape };

/** Fields that the shape doesn't name may hold anything; one named `field?` may be absent. */
export function fits(value: unknown, shape: Shape): boolean {
  if (typeof shape === 'string') return typeof value === shape;
  if (Array.isArray(shape)) return Array.isArray(value) && value.every((item) => fits(item, shape[0]));
  if (!isJsonObject(value)) return false;
  return Object.entries(shape).every(([name, inner]) => {
    if (name === '*') return Object.values(value).every((field) => fits(field, inner));
    const field = value[name.replace(/\?$/, '')];
    return (name.endsWith('?') && field === undefined) || fits(field, inner);
  });
}
