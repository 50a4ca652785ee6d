import { expect, test } from 'vitest';
import { testFolder, testKeyring } from '../account/session.fixture.ts';
import { GitTokenStore } from './token-store.ts';

test('behind a locked keyring other projects keep their tokens, and no new host gets an old one', async () => {
  const folder = await testFolder();
  const hosts: Record<string, string> = { shop: 'old.example', blog: 'old.example' };
  const store = (open: boolean) =>
    new GitTokenStore(folder, testKeyring(open), async (id) => `https://${hosts[id]}/dana/${id}.git`);
  await store(true).set('shop', 'shop token');
  await store(true).set('blog', 'blog token');

  const locked = store(false);
  await locked.set('shop', undefined);
  hosts.shop = 'new.example';
  await locked.set('shop', 'new token');
  expect(await locked.get('shop')).toBe('new token');
  const next = store(true);
  expect([await next.get('shop'), await next.get('blog')]).toEqual([undefined, 'blog token']);
});
