/*
 * Builds the files of a project's first page and tells whether the files they would replace are
 * still the template's. `pathsToRead` names them, `isUntouched` compares what was read with the
 * template on disk, and `firstPageFiles` makes the new contents. All three draw on one table by
 * kind, so a path added there is read, compared and written alike.
 */
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { cutText } from '../../../../shared/text/cut-text.ts';
import type { Texts } from './texts.ts';

const templates = join(import.meta.dirname, '../../../../packages/templates');

const firstPages = {
  website: {
    template: 'web-next',
    code: ['src/app/page.tsx'],
    words: 'src/app/idea.json',
    flows: ['tests/tova-flows.json'],
  },
  app: {
    template: 'mobile-expo',
    code: ['app/index.tsx'],
    words: 'lib/idea.json',
    flows: ['tests/tova-flows.json'],
  },
  game: {
    template: 'web-next/blueprints/game-blank/files',
    code: ['src/app/page.tsx', 'src/game/game.ts', 'src/game/game-screen.tsx'],
    words: 'src/game/idea.json',
    flows: [],
  },
};

type Kind = keyof typeof firstPages;

/**
 * The ellipsis takes one of the `max` places: at 600, a longer text is cut to 599 first. Half a
 * surrogate pair becomes U+FFFD.
 */
export const shortened = (text: string, max: number): string =>
  (text.length > max ? `${cutText(text, max - 1)}…` : text).toWellFormed();

/** Every file that the first page would write. */
export function pathsToRead(kind: Kind): string[] {
  // `isUntouched` matches sections to paths by position, so the files must be read in this order.
  const { code, words, flows } = firstPages[kind];
  return [...code, words, ...flows];
}

/** Whether each of them, as `read_files` has answered, is the template's own letter for letter, or is not there. */
export function isUntouched(kind: Kind, answer: string): boolean {
  // What precedes the first header is dropped. The path in a header isn't compared, only the text
  // below it.
  const [, ...sections] = answer.split(/(?:^|\n\n)===== .+ =====\n/);
  const paths = pathsToRead(kind);
  const isAsItCame = (path: string, index: number) => {
    const original = join(templates, firstPages[kind].template, path);
    const found = sections[index];
    return existsSync(original)
      ? found === readFileSync(original, 'utf8')
      : found?.startsWith('[read failed: ENOENT');
  };
  // A missing or extra section makes the whole answer count as touched.
  return sections.length === paths.length && paths.every(isAsItCame);
}

/** The person's words go in as data, never into code. */
export function firstPageFiles(kind: Kind, idea: string, page: Texts['page']) {
  const { code, words, flows } = firstPages[kind];
  const json = (path: string, value: object) => ({ path, content: `${JSON.stringify(value, null, 2)}\n` });
  const steps = [{ type: 'expectCount', selector: '[data-testid=idea]', count: 1 }];
  // Code is copied unchanged from `pages`; the idea goes only into the JSON file, cut to 200
  // characters for a game and 600 otherwise. A game has no flows, so no test file is written for
  // it.
  return [
    ...code.map((path) => ({
      path,
      content: readFileSync(join(import.meta.dirname, 'pages', kind, path), 'utf8'),
    })),
    json(words, { words: shortened(idea, kind === 'game' ? 200 : 600), ...page }),
    ...flows.map((path) => json(path, { flows: [{ name: page.heading, path: '/', steps }] })),
  ];
}
