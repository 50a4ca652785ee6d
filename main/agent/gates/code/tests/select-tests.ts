import { readFile } from 'node:fs/promises';
import { join, posix } from 'node:path';

const maxTests = 10;
export const testEnding = /\.test\.tsx?$/;
const specifier = /(?:\bfrom\s*|\b(?:import|require)\s*\(\s*|^\s*import\s*)['"]([^'"\n]+)['"]/gm;

/** The same for every way in which a module can be named. */
const moduleKey = (path: string) => path.replace(/\.[cm]?[jt]sx?$/, '').replace(/\/index$/, '');

function subjectsOf(test: string): string[] {
  const subject = test.replace(testEnding, '');
  return [subject, subject.replace(/(^|\/)__tests__\//, '$1')];
}

function importsOf(test: string, text: string, aliasPrefix: string): string[] {
  return [...text.matchAll(specifier)].flatMap(([, name = '']) => {
    if (name.startsWith('@/')) return posix.join(aliasPrefix, name.slice(2));
    return name.startsWith('.') ? posix.join(posix.dirname(test), name) : [];
  });
}

/** The tests that have changed, lie beside a changed file or import one. */
export async function selectRelatedTests(
  projectDir: string,
  changed: readonly string[],
  tests: readonly string[],
  aliasPrefix: string,
): Promise<string[]> {
  const keys = new Set(changed.filter((path) => !testEnding.test(path)).map(moduleKey));
  const touches = (modules: string[]) => modules.some((name) => keys.has(moduleKey(name)));
  const selected: string[] = [];
  for (const test of tests) {
    const isRelated =
      changed.includes(test) ||
      touches(subjectsOf(test)) ||
      touches(importsOf(test, await readFile(join(projectDir, test), 'utf8').catch(() => ''), aliasPrefix));
    if (isRelated && selected.push(test) === maxTests) break;
  }
  return selected;
}
