import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

interface Manifest {
  dependencies?: Record<string, string>;
  optionalDependencies?: Record<string, string>;
  peerDependencies?: Record<string, string>;
  peerDependenciesMeta?: Record<string, { optional?: boolean }>;
}

const manifestIn = (folder: string): Manifest =>
  JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8'));

/**
 * The folders, relative to `root`, of the packages that the sources import and of all that those need. What only the
 * window's page uses is in its built script already.
 */
export function neededPackages(root: string, sources: string[]): string[] {
  const code = sources.map((file) => readFileSync(join(root, file), 'utf8')).join('\n');
  const imported = new Set(
    [...code.matchAll(/(?:from |import\(|import |@import )['"]((?:@[\w.-]+\/)?\w[\w.-]*)['"/]/g)].map(
      ([, name]) => name,
    ),
  );
  const found = new Set<string>();

  function add(name: string, from: string[]): void {
    const place = placeOf(root, name, from);
    // A package for another system isn't installed.
    if (!place || found.has(folderOf(place))) return;
    found.add(folderOf(place));
    const manifest = manifestIn(join(root, folderOf(place)));
    const { dependencies, optionalDependencies, peerDependencies = {}, peerDependenciesMeta } = manifest;
    const peers = Object.keys(peerDependencies).filter((peer) => !peerDependenciesMeta?.[peer]?.optional);
    for (const next of [...Object.keys({ ...dependencies, ...optionalDependencies }), ...peers])
      add(next, place);
  }

  for (const name of Object.keys(manifestIn(root).dependencies ?? {})) if (imported.has(name)) add(name, []);
  return [...found];
}

/** A place is the names of the packages that lie inside one another. */
const folderOf = (place: string[]) => place.map((name) => `node_modules/${name}`).join('/');

/** As Node.js looks: inside the asking package first, then further and further out. */
function placeOf(root: string, name: string, from: string[]): string[] | undefined {
  const place = [...from, name];
  if (existsSync(join(root, folderOf(place), 'package.json'))) return place;
  return from.length > 0 ? placeOf(root, name, from.slice(0, -1)) : undefined;
}
