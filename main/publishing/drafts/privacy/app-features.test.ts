import { expect, test } from 'vitest';
import { testFolder } from '../../../account/session.fixture.ts';
import { writeFiles } from '../../../projects/projects.fixture.ts';
import { appFeatures } from './app-features.ts';
import { detectSignIn } from './detect-sign-in.ts';

test('features are told by files, packages and tables', async () => {
  const tables = ['user_posts', 'chatRooms', 'direct_messages', 'authors', 'postcodes'];
  const dir = await writeFiles(await testFolder(), {
    'lib/auth.tsx': '',
    'package.json': '{',
    'server/package.json': '{"dependencies":{"react-native-google-mobile-ads":"1"}}',
    'server/src/db/schema.ts': `${tables.map((name) => `pgTable("${name}", {})`).join('\n')}\n  // pgTable("likes")`,
  });
  expect(await appFeatures({ dir })).toMatchObject({
    auth: true,
    billing: false,
    adSdk: true,
    socialTables: tables.slice(0, 3),
  });
});

test.each([
  ['screens/LoginScreen.tsx', true],
  ['app/(auth)/index.tsx', true],
  ['package.json', true],
  ['src/author.tsx', false],
  ['src/auth.test.ts', false],
  ['src/node_modules/auth/index.js', false],
])('%s hints at a sign-in: %s', async (path, loginLikely) => {
  const dir = await writeFiles(await testFolder(), { [path]: '{"dependencies":{"firebase":"1"}}' });
  expect(await detectSignIn(dir, '../elsewhere')).toBe(loginLikely);
});
