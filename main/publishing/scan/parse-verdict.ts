import { win32 } from 'node:path';
import { asJsonObject, textsOf } from '../../../common/formats/json-shape.ts';
import type { JsonObject } from '../../../shared/as-object.ts';
import type { FolderVerdict } from '../../../shared/records/publishing/publishing.ts';
import { cutText } from '../../../shared/text/cut-text.ts';
import { parseModelJson } from '../../models/parse-model-json.ts';

const modelVerdicts = ['site', 'code', 'materials', 'unsure'] as const;

/** The verdict in a model's answer, if there is one. */
export function parseFolderVerdict(answer: string): FolderVerdict | undefined {
  const said = objectIn(answer);
  const verdict = modelVerdicts.find((known) => known === said.verdict);
  if (!verdict) return undefined;
  const summary = typeof said.summary === 'string' ? said.summary.replace(/\s+/g, ' ').trim() : '';
  const options = [...new Set(textsOf(said.options).map(cleanRelDir))].filter((dir) => dir !== '.');
  return withOptions(
    { verdict, dir: cleanRelDir(said.dir), summary: cutText(summary, 300), by: 'ai' },
    options,
  );
}

/** At most three, and no empty list. */
export function withOptions({ options: _, ...verdict }: FolderVerdict, options: string[]): FolderVerdict {
  return options.length > 0 ? { ...verdict, options: options.slice(0, 3) } : verdict;
}

function objectIn(answer: string): JsonObject {
  try {
    return asJsonObject(parseModelJson(answer));
  } catch {
    return {};
  }
}

/** A relative path with forward slashes; `.` for whatever would lead out. */
function cleanRelDir(value: unknown): string {
  const path = String(value ?? '.')
    .trim()
    .replaceAll('\\', '/')
    .replace(/^\.\/+/, '');
  const leadsOut = win32.isAbsolute(path) || path.split('/').includes('..');
  return (!leadsOut && path.replace(/\/+$/, '')) || '.';
}
