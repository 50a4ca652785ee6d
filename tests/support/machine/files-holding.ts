import { spawnSync } from 'node:child_process';

/**
 * The files below a folder that hold this text, packages left out. Whatever vanishes meanwhile is passed over,
 * as programs that have just ended still tidy up.
 */
export function filesHolding(text: string, folder: string): string[] {
  const leftOut = ['node_modules', 'pnpm-store'].map((name) => `--exclude-dir=${name}`);
  const search = ['-rlF', ...leftOut, '-D', 'skip', '-e', text, folder];
  const { error, stdout } = spawnSync('grep', search, { encoding: 'utf8' });
  if (error) throw error;
  return stdout.split('\n').filter(Boolean);
}
