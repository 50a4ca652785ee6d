import { isJsonObject } from '../../../shared/as-object.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';

/** Asks only for what every record has had from the start and nothing can be done without. */
export const isProjectRecord = (value: unknown): value is ProjectRecord =>
  isJsonObject(value) && [value.id, value.name, value.dir].every((field) => typeof field === 'string');
