import { isJsonObject } from '../../../shared/as-object.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import { type Example, resembles } from '../../cloud/endpoints/example.ts';

/** What every record has had from the start and nothing can be done without. */
const needed = { id: '', name: '', dir: '' } satisfies Example<ProjectRecord>;

const droppable: Record<string, unknown> = {
  slug: '',
  kind: '',
  mode: '',
  targets: [''],
  template: '',
  languages: [''],
  defaultLanguage: '',
  source: { kind: '' },
  example: '',
  productId: '',
  git: { url: '', branch: '' },
  external: { framework: '' },
  createdAt: '',
  updatedAt: '',
} satisfies Example<ProjectRecord>;

/** Throws for what is no record. One field of a wrong type would break the whole window, so it is left out. */
export function asProjectRecord(value: unknown): ProjectRecord {
  if (!isJsonObject(value) || !resembles(value, needed)) throw new Error('no record of a project');
  const fits = ([name, field]: [string, unknown]) =>
    !(name in droppable) || resembles(field, droppable[name]);
  return Object.fromEntries(Object.entries(value).filter(fits)) as unknown as ProjectRecord;
}
