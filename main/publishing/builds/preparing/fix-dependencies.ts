import { packagesOf, readPackageFile } from '../../../projects/stack/web-project.ts';
import { type RunPnpm, runPnpmChecked } from './pnpm.ts';

/** Packages that use others without saying so. */
const companions: Record<string, string[]> = { 'react-native-svg': ['buffer'] };

/** Closes the gaps that are known to break a build. Answers the packages that it added. */
export async function fixDependencies(runPnpm: RunPnpm, dir: string): Promise<string[]> {
  const pack = await readPackageFile(dir);
  if (!pack) return [];
  const present = packagesOf(pack);
  const needed = Object.entries(companions).flatMap(([name, others]) => (present.has(name) ? others : []));
  const missing = [...new Set(needed)].filter((name) => !present.has(name));
  if (missing.length > 0) await runPnpmChecked(runPnpm, dir, ['add', ...missing]);
  await runPnpmChecked(runPnpm, dir, ['exec', 'expo', 'install', '--fix', '--pnpm']).catch((error: unknown) =>
    console.warn('[tova] expo install --fix 失败,照常打包:', error),
  );
  return missing;
}
