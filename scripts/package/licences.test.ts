import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { writeFiles } from '../../main/projects/projects.fixture.ts';
import { licencesOf } from './licences.ts';

const root = await mkdtemp(join(tmpdir(), 'tova-licences-'));
afterAll(() => rm(root, { recursive: true }));

test('each package is named with its terms, and one that tells none is not passed on', async () => {
  const manifest = (name: string, more = {}) => JSON.stringify({ name, version: '1.0.0', ...more });
  await writeFiles(root, {
    'one/package.json': manifest('one', { license: 'MIT' }),
    'one/LICENSE': 'Do as you like',
    'two/package.json': manifest('two', { license: 'MIT' }),
    'two/licence.md': 'Do as you like',
    'bare/package.json': manifest('bare', { license: 'ISC', author: { name: 'Ada' } }),
    'bare/README.md': '# Bare\nSmall\n## License\nCopyright Ada',
    'silent/package.json': manifest('silent'),
    'built/package.json': manifest('built', { license: 'MIT' }),
    'built/built.wasm': '/home/.cargo/registry/src/index-1f/tide-table-0.4.5/src/lib.rs',
  });
  const text = licencesOf(root, ['one', 'two', 'bare']);
  expect(text).toContain('one 1.0.0 (MIT)\ntwo 1.0.0 (MIT)\n\nDo as you like\n');
  expect(text).toContain('bare 1.0.0 (ISC)\n\nLicence: ISC\nAuthor: Ada\n\n## License\nCopyright Ada\n');
  expect(() => licencesOf(root, ['silent'])).toThrow('silent');
  expect(() => licencesOf(root, ['built'])).toThrow('tide-table');
});
