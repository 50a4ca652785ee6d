import { readFile } from 'node:fs/promises';
import { replaceFile } from '../../common/files/writing/replace-file.ts';

export const tuneFile = 'src/game/tune.ts';

/** The text with the new values, and the keys for which it has no plain number to replace. */
export function withTunedValues(text: string, values: Record<string, number>) {
  const missing: string[] = [];
  let tuned = text;
  for (const [key, value] of Object.entries(values)) {
    const place =
      /^\w+$/.test(key) &&
      new RegExp(`(\\b${key}\\s*:\\s*\\{[^{}]*?\\bvalue\\s*:\\s*)-?\\d+(?:\\.\\d+)?(?![\\w.])`);
    if (place && Number.isFinite(value) && place.test(tuned)) {
      tuned = tuned.replace(place, (_all, before) => `${before}${Number(value.toFixed(4))}`);
    } else missing.push(key);
  }
  return { text: tuned, missing };
}

export async function saveGameTune(file: string, values: Record<string, number>) {
  const before = await readFile(file, 'utf8');
  const { text, missing } = withTunedValues(before, values);
  if (text !== before) await replaceFile(file, text);
  return { ok: missing.length === 0, missing };
}
