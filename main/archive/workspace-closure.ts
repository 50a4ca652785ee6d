import { asObject, fieldOf } from '../../shared/as-object.ts';

/** The manifests below a workspace's top, by their folders. */
export type PackageMap = ReadonlyMap<string, unknown>;

const needs = ['dependencies', 'devDependencies', 'optionalDependencies', 'peerDependencies'];

/** What one app of a workspace needs: itself, the packages it stands on, and the frame around all of them. */
export function workspaceClosure(paths: string[], packages: PackageMap, appRoot: string): string[] {
  if (!packages.has(appRoot)) return paths;
  const folders = [...packages.keys()].sort((a, b) => b.length - a.length);
  const byName = Map.groupBy(folders, (folder) => fieldOf(packages.get(folder), 'name'));
  const reached = new Set([appRoot]);
  for (const folder of reached) {
    const manifest = packages.get(folder);
    const names = needs.flatMap((field) => Object.keys(asObject(fieldOf(manifest, field)) ?? {}));
    for (const needed of names.flatMap((name) => byName.get(name) ?? [])) reached.add(needed);
  }
  return paths.filter((path) => {
    const around = folders.filter((folder) => path.startsWith(`${folder}/`));
    const isFrame = around.length === 0 || path === `${around[0]}/package.json`;
    return isFrame || around.some((folder) => reached.has(folder));
  });
}
