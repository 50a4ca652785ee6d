import { expect, test } from 'vitest';
import { siteAddress, withPlainAddresses } from './site-address.ts';

test('every id has a name of its own that browsers take, whatever its letters', () => {
  expect(siteAddress('8e2364fb375d164c', 4300)).toBe('http://8e2364fb375d164c.tova.localhost:4300');
  const odd = ['Shop', 'SHOP', '澄舟', 'xn--shop', 'a.b', 'a/b', '-', '', 'x'.repeat(64)];
  const hosts = odd.map((id) => new URL(siteAddress(id, 4300)).host);
  expect(hosts).toEqual(odd.map(() => expect.stringMatching(/^[a-z\d]{40}\.tova\.localhost:4300$/)));
  expect(new Set(hosts).size).toBe(odd.length);
});

test('programs get addresses that they can reach', () => {
  const page = `${siteAddress('shop', 4300)}/a?b=1`;
  expect(withPlainAddresses(`GET ${page} 500, seen from ${page}`)).toBe(
    'GET http://localhost:4300/a?b=1 500, seen from http://localhost:4300/a?b=1',
  );
  const share = (address: string) => `https://shop.example/?url=${encodeURIComponent(address)}`;
  expect(withPlainAddresses(share(page))).toBe(share('http://localhost:4300/a?b=1'));
});
