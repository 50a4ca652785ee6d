import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

/** Whatever a test run leaves in the temporary folder goes when it ends. */
export default function setup(): () => void {
  const folder = mkdtempSync(join(tmpdir(), 'tova-tests-'));
  process.env.TMPDIR = folder;
  // Windows' name for it.
  process.env.TEMP = folder;
  return () => rmSync(folder, { recursive: true, force: true, maxRetries: 20 });
}
