import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

interface Manifest {
  name: string;
  version: string;
  license?: string | { type?: string };
  author?: string | { name?: string };
  repository?: string | { url?: string };
}

/** What the programs inside these packages hold of others, and the packages don't tell. */
const inside: [package_: RegExp, file: string][] = [
  [/^es-git$/, 'es-git.txt'],
  [/^@ironcalc\/wasm$/, 'ironcalc-wasm.txt'],
  [/^@img\/sharp-libvips-/, 'sharp-libvips.txt'],
];
const rule = `\n\n${'='.repeat(80)}\n`;

/**
 * Under which terms the packages in these folders are passed on, as one text. One without a licence file is named with
 * what it says of itself.
 */
export function licencesOf(root: string, folders: string[]): string {
  const packages = new Map<string, string[]>();
  for (const folder of new Set(folders)) {
    const { title, terms } = readTerms(join(root, folder));
    packages.set(terms, [...(packages.get(terms) ?? []), title]);
  }
  const parts = [...packages].map(([terms, titles]) => `${[...new Set(titles)].join('\n')}\n\n${terms}`);
  const text = `Tova holds the work of others. These are their names and terms.${rule}${parts.join(rule)}\n`;
  const untold = folders
    .flatMap((folder) => rustParts(join(root, folder)))
    .filter((part) => !text.includes(part));
  if (untold.length > 0) throw new Error(`The terms of ${[...new Set(untold)].join(', ')} aren't known`);
  return text;
}

/** What the programs in a package name of what they are compiled from. A newer version may hold more. */
function rustParts(folder: string): string[] {
  const programs = readdirSync(folder).filter((file) => /\.(node|wasm)$/.test(file));
  const said = programs.map((file) => readFileSync(join(folder, file), 'latin1')).join('\n');
  return [...said.matchAll(/registry\/src\/[^/]+\/([\w-]+)-\d/g)].map(([, part = '']) => part);
}

function readTerms(folder: string): { title: string; terms: string } {
  const read = (file: string) => readFileSync(join(folder, file), 'utf8').trim();
  const { name, version, license, author, repository }: Manifest = JSON.parse(read('package.json'));
  const kind = typeof license === 'object' ? license.type : license;
  const maker = typeof author === 'object' ? author.name : author;
  const source = typeof repository === 'object' ? repository.url : repository;
  const files = readdirSync(folder, { withFileTypes: true }).filter(
    (entry) =>
      entry.isFile() && /^(third-party-|)(licen[cs]es?|notices?|copying|copyright)\b/i.test(entry.name),
  );
  const texts = files.map((file) => read(file.name));
  if (texts.length === 0) {
    if (!kind) throw new Error(`${name} doesn't say under which licence it may be passed on`);
    texts.push([`Licence: ${kind}`, maker && `Author: ${maker}`, source].filter(Boolean).join('\n'));
    const readme = readdirSync(folder).find((file) => /^readme\b/i.test(file));
    const section = /^#+ *licen[cs](?:e|ing)\b.*/ims.exec(readme ? read(readme) : '');
    if (section) texts.push(section[0].trim());
  }
  for (const [named, file] of inside)
    if (named.test(name))
      texts.push(readFileSync(join(import.meta.dirname, 'licences', file), 'utf8').trim());
  return { title: `${name} ${version}${kind ? ` (${kind})` : ''}`, terms: texts.join('\n\n') };
}
