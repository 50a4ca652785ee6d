import { fieldOf } from '../../../shared/as-object.ts';
import { readStoredJson, writeStored } from '../../ui/hooks/stored.ts';

const weekMs = 7 * 24 * 3_600_000;

/** How an entry lies in local storage: `{ at, [field]: value }`, in at most so many characters. */
export interface EntryForm {
  field: string;
  longest: number;
  /** A week, unless it is given. */
  validMs?: number;
}

const usualForm: EntryForm = { field: 'v', longest: 400_000 };

/** null for what is missing, damaged or too old. */
export function readCached(key: string, { field, validMs = weekMs } = usualForm, now = Date.now()): unknown {
  const entry = readStoredJson(key);
  const at = fieldOf(entry, 'at');
  return typeof at === 'number' && now - at < validMs ? (fieldOf(entry, field) ?? null) : null;
}

/** Local storage is not encrypted, and the stores' answers hold the password of the reviewers' account. */
const withoutPasswords = (name: string, value: unknown) =>
  /password$/i.test(name) && typeof value === 'string' ? '' : value;

/** A value that is too large leaves the earlier entry in place. */
export function writeCached(
  key: string,
  value: unknown,
  { field, longest } = usualForm,
  now = Date.now(),
): void {
  const text = JSON.stringify({ at: now, [field]: value }, withoutPasswords);
  if (text.length <= longest) writeStored(key, text);
}
