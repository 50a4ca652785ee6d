import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { stripVTControlCharacters } from 'node:util';
import { pathExists } from '../../../../common/files/walk-files.ts';
import type { StorePlatform } from '../../../../shared/records/product-code.ts';
import { cutText } from '../../../../shared/text/cut-text.ts';
import { UserError } from '../../../operations/errors.ts';
import type { PnpmResult, RunPnpm } from './pnpm.ts';

/** The app's code can't be bundled, so the cloud would fail with it too. */
export class PreflightError extends UserError {
  readonly expected = true;
  readonly detail: string;
  constructor(detail: string) {
    super(detail.split('\n', 1)[0]);
    this.name = 'PreflightError';
    this.detail = detail;
  }
}

const buildBreaking =
  /^.*?(?:Unable to resolve module|SyntaxError|Cannot find module|TransformError|Unexpected token)/m;

/** Other failures may be this computer's own, so they are left to the cloud to judge. */
export function exportErrorText({ code, out }: PnpmResult): string | undefined {
  if (code === 0 || code === null) return undefined;
  const plain = stripVTControlCharacters(out);
  const start = plain.search(buildBreaking);
  if (start < 0) return undefined;
  return cutText(plain.slice(start), 1_500)
    .replace(/^Error: /, '')
    .trim();
}

/** Bundles the app here, to find in seconds what would fail in the cloud after many minutes. */
export async function preflightExport(runPnpm: RunPnpm, dir: string, platform: StorePlatform): Promise<void> {
  if (!(await pathExists(join(dir, 'node_modules', 'expo')))) return;
  const output = await mkdtemp(join(tmpdir(), 'tova-preflight-')).catch(() => undefined);
  if (!output) return;
  try {
    const args = ['exec', 'expo', 'export', '--platform', platform, '--no-bytecode', '--output-dir', output];
    const result = await runPnpm(dir, args, 150_000);
    const text = result && exportErrorText(result);
    if (text) throw new PreflightError(text);
  } finally {
    await rm(output, { recursive: true, force: true }).catch((error: unknown) =>
      console.warn(`[publish] ${output} stays:`, error),
    );
  }
}
