import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { replaceFileNow } from '../../../../common/files/writing/replace-file.ts';

/**
 * Asked before the browser starts: a person's zoom ends with their window. The browser keeps it for good, and has no
 * command that sets it back.
 */
export function forgetZoom(profileFolder: string): void {
  const file = join(profileFolder, 'Default', 'Preferences');
  try {
    const preferences = JSON.parse(readFileSync(file, 'utf8'));
    if (!preferences.partition?.per_host_zoom_levels) return;
    delete preferences.partition.per_host_zoom_levels;
    replaceFileNow(file, JSON.stringify(preferences), { mode: 0o600 });
  } catch {
    // A new profile has none yet. A damaged one the browser makes anew.
  }
}
