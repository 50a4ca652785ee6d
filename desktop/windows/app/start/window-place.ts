import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { replaceFile } from '../../../../common/files/writing/replace-file.ts';
import type { Settings } from '../../display.ts';
import type { Area } from '../../native-window.ts';

// The screen is known only once a window is on it, so a window opens where the last one was put.
const fileOf = ({ profiles }: Settings) => join(profiles, 'window-place');

/** Without it the next window merely jumps to its place. */
export async function rememberPlace(settings: Settings, { left, top, width, height }: Area): Promise<void> {
  if (settings.unseen) return;
  await replaceFile(fileOf(settings), `${left},${top} ${width},${height}`).catch(() => {});
}

export function placeFlags(settings: Settings): string[] {
  const [, position, size] = /^(-?\d+,-?\d+) (\d+,\d+)$/.exec(lastPlace(settings)) ?? [];
  return size ? [`--window-position=${position}`, `--window-size=${size}`] : ['--window-size=1326,728'];
}

function lastPlace(settings: Settings): string {
  try {
    return readFileSync(fileOf(settings), 'utf8');
  } catch {
    return '';
  }
}
