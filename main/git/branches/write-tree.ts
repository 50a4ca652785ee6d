import { createHash } from 'node:crypto';
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { deflateSync } from 'node:zlib';
import type { IndexEntry, Repository, Tree } from 'es-git';
import { writeGitFile } from '../files/git-file.ts';

export type TreeFile = Pick<IndexEntry, 'path' | 'mode' | 'id'>;

/** One character for each byte: names need be no proper text, and git orders them by their bytes. */
export const rawPath = (file: Pick<TreeFile, 'path'>): string => file.path.toString('latin1');

export const filesOf = (repo: Repository, tree: Tree): TreeFile[] => [
  ...repo.mergeTrees(tree, tree, tree).entries(),
];

/** The git library writes only the tree of the real index, which must stay as it is until a merge has succeeded. */
export function writeTree(repo: Repository, files: TreeFile[]): Tree {
  const named = files.map((file) => ({ name: rawPath(file), mode: file.mode, id: file.id }));
  named.sort((a, b) => (a.name < b.name ? -1 : 1));
  return repo.getTree(writeFolder(repo, named));
}

interface Entry {
  name: string;
  mode: number;
  id: string;
}

function writeFolder(repo: Repository, files: Entry[]): string {
  // A folder's key ends in a slash, which is also how git orders it among the files.
  const groups = Map.groupBy(files, ({ name }) => name.replace(/\/.*/s, '/'));
  const entries = [...groups].flatMap(([key, group]): Entry[] => {
    if (!key.endsWith('/')) return group;
    const inside = group.map((file) => ({ ...file, name: file.name.slice(key.length) }));
    return [{ name: key.slice(0, -1), mode: 0o40000, id: writeFolder(repo, inside) }];
  });
  const lines = entries.flatMap(({ name, mode, id }) => [
    Buffer.from(`${mode.toString(8)} ${name}\0`, 'latin1'),
    Buffer.from(id, 'hex'),
  ]);
  return storeObject(repo, 'tree', Buffer.concat(lines));
}

export function storeObject(repo: Repository, type: 'tree' | 'blob', body: Buffer): string {
  const bytes = Buffer.concat([Buffer.from(`${type} ${body.length}\0`), body]);
  const id = createHash('sha1').update(bytes).digest('hex');
  const folder = join(repo.path(), 'objects', id.slice(0, 2));
  if (!existsSync(join(folder, id.slice(2))) && !repo.findObject(id))
    writeGitFile(repo, join(folder, id.slice(2)), deflateSync(bytes));
  return id;
}
