import { mkdtemp, readdir, readFile, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { CloudHintStore } from '../cloud/support/cloud-hints.ts';
import { currentLocale, loadLanguage, productLanguages, readLocalePref, saveLocalePref } from './language.ts';
import { OnboardingStore } from './onboarding.ts';
import { WindowTheme } from './theme.ts';

let folder: string;
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'tova-settings-'));
});
afterEach(() => vi.unstubAllEnvs());

test('the language follows the setting, the choice and then the system', async () => {
  const system = ['pt-BR', 'in-ID', 'zh-CN'];
  await loadLanguage(folder, () => system);
  expect(currentLocale()).toBe('id');
  expect(productLanguages()).toEqual(system);
  system.splice(0, 3, 'fr-FR');
  expect(currentLocale()).toBe('en');
  expect(await saveLocalePref('zh')).toBe('zh');
  expect(currentLocale()).toBe('zh');
  expect(productLanguages()).toEqual(['zh-CN', 'fr-FR']);
  vi.stubEnv('VELMORA_UI_LOCALE', 'fr');
  expect(currentLocale()).toBe('zh');
  vi.stubEnv('VELMORA_UI_LOCALE', 'id');
  expect(currentLocale()).toBe('id');
  expect(await readFile(join(folder, 'ui-locale.json'), 'utf8')).toBe('{"pref":"zh"}');

  await writeFile(join(folder, 'ui-locale.json'), '{"pref":"de"}');
  await loadLanguage(folder, () => {
    throw new Error('no languages');
  });
  expect([readLocalePref(), await saveLocalePref('de')]).toEqual(['system', 'system']);
});

test('hints seen are kept one by one, and reading creates nothing', async () => {
  const store = new OnboardingStore(folder);
  expect(await store.get()).toEqual({ welcomed: false, hints: {} });
  expect(await readdir(folder)).toEqual([]);
  await store.set({ hints: { tools: true } });
  await store.set({ welcomed: true, hints: { preview: true } });
  expect(await new OnboardingStore(folder).get()).toEqual({
    welcomed: true,
    hints: { tools: true, preview: true },
  });
});

test('the environment can skip or reset the tour once', async () => {
  const skipped = new OnboardingStore(folder, 'skip');
  expect((await skipped.get()).hints).toEqual({ tools: true, preview: true, rollback: true });
  await skipped.reset();
  expect((await skipped.get()).welcomed).toBe(false);
  await skipped.set({ welcomed: true });
  expect((await new OnboardingStore(folder, 'reset').get()).welcomed).toBe(false);
});

test.each(['null', '[]', '7', '{"hints":null,"dark":"no","ann":3}'])(
  'files that hold %s stop nothing',
  async (text) => {
    for (const name of ['window', 'onboarding', 'ui-locale', 'cloud-hints'])
      await writeFile(join(folder, `${name}.json`), text);
    await loadLanguage(folder, () => []);
    expect(readLocalePref()).toBe('system');
    expect(await new WindowTheme(folder).background()).toBe(
      await new WindowTheme(join(folder, 'new')).background(),
    );
    expect(await new OnboardingStore(folder).get()).toEqual({ welcomed: false, hints: {} });
    expect(await new CloudHintStore(folder).dismiss('ann', ['shop'])).toEqual(['shop']);
  },
);
