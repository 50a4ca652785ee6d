import { packagesOf, readPackageFile } from '../../../projects/stack/web-project.ts';
import { type RunPnpm, runPnpmChecked } from './pnpm.ts';

/** Closes the gaps that are known to break a build. */
export async function fixDependencies(runPnpm: RunPnpm, dir: string): Promise<void> {
  const pack = await readPackageFile(dir);
  if (!pack) return;
  const packages = packagesOf(pack);
  // The one uses the other without saying so.
  if (packages.has('react-native-svg') && !packages.has('buffer'))
    await runPnpmChecked(runPnpm, dir, ['add', 'buffer']);
  await runPnpmChecked(runPnpm, dir, ['exec', 'expo', 'install', '--fix', '--pnpm']).catch((error: unknown) =>
    console.warn('[tova] expo install --fix 失败,照常打包:', error),
  );
}
