import { afterEach, expect, test, vi } from 'vitest';
import { makePackKeys, signedPack, signPack } from '../../../dev/stores/signed-pack.ts';
import { appText } from '../../settings/language.ts';
import { initStorePack } from './pack-loader.ts';

const hour = 3_600_000;
const { publicKey, privateKey } = makePackKeys();
const whole = (await signedPack(privateKey)).code;
const code = `${whole}\npackRan();`;
const signed = (v: number) => signPack(v, code, privateKey);
const packRan = vi.fn();
vi.stubGlobal('packRan', packRan);
afterEach(() => void packRan.mockClear());

function loaderOf(first: unknown, key = publicKey) {
  const storePack = vi.fn(async () => first);
  const clock = { now: 0 };
  return { storePack, clock, ...initStorePack({ storePack }, key, () => clock.now) };
}

test.each([
  ['changed code', { ...signed(1), code: `${code} ` }, 'pack.unsigned'],
  ['a changed version', { ...signed(1), v: 2 }, 'pack.unsigned'],
  ['the key of another start', signPack(1, code, makePackKeys().privateKey), 'pack.unsigned'],
  ['no signature', { ...signed(1), sig: '' }, 'pack.unsigned'],
  ['a version as text', { ...signed(1), v: '1' }, 'pack.malformed'],
  ['half a version', signed(1.5), 'pack.malformed'],
  ['nothing in it', null, 'pack.malformed'],
  ['a version below 0', signed(-1), 'pack.older'],
] as const)('a pack with %s is never run', async (_name, answer, key) => {
  await expect(loaderOf(answer).getStorePackCode()).rejects.toThrow(appText(key));
  expect(packRan).not.toHaveBeenCalled();
});

test('an application without a key runs no pack', async () => {
  await expect(loaderOf(signed(1), '').getStorePack()).rejects.toThrow(appText('pack.unsigned'));
  expect(packRan).not.toHaveBeenCalled();
});

test('an incomplete pack reaches no page and no worker', async () => {
  const lacking = `${whole}\ndelete module.exports.runSetup; delete module.exports.jsLanguage;`;
  await expect(loaderOf(signPack(1, lacking, privateKey)).getStorePackCode()).rejects.toThrow(
    /jsLanguage.+runSetup/,
  );
});

test('a pack serves for an hour, and longer without the cloud, but never gives way to an older one', async () => {
  const { storePack, clock, getStorePack } = loaderOf(signed(5));
  storePack.mockRejectedValueOnce(new Error('offline'));
  await expect(getStorePack()).rejects.toThrow('(offline)');
  const first = await getStorePack();
  clock.now = hour - 1;
  expect(await getStorePack()).toBe(first);

  clock.now = 2 * hour;
  storePack.mockRejectedValueOnce(new Error('offline')).mockResolvedValueOnce(signed(4));
  expect(await getStorePack()).toBe(first);
  await expect(getStorePack()).rejects.toThrow(appText('pack.older'));
  expect(packRan).toHaveBeenCalledTimes(1);
  expect(await getStorePack()).not.toBe(first);
});
