import { afterEach, expect, test, vi } from 'vitest';
import { setLocaleChoice, storedLocaleChoice, subscribeLocale, windowLocale } from './locale.ts';
import { isStoppedMarker, localizeStoppedMarker } from './stopped-marker.ts';

afterEach(() => vi.unstubAllGlobals());

test('the stored language wins over the system’s, and each choice is heard', () => {
  const stored = new Map<string, string>();
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
    removeItem: (key: string) => stored.delete(key),
  });
  vi.stubGlobal('document', { documentElement: {} });
  vi.stubGlobal('navigator', { languages: ['fr-FR', 'in-ID'] });
  const heard = vi.fn();
  const stop = subscribeLocale(() => heard(windowLocale()));
  expect(windowLocale()).toBe('id');
  setLocaleChoice('zh');
  setLocaleChoice('system');
  stop();
  setLocaleChoice('en');
  expect(heard.mock.calls).toEqual([['zh'], ['id']]);
  stored.set('tova-locale', 'fr');
  expect([storedLocaleChoice(), windowLocale()]).toEqual(['system', 'id']);
});

test('a refusing storage leaves the system’s language', () => {
  vi.stubGlobal('localStorage', undefined);
  vi.stubGlobal('document', { documentElement: {} });
  vi.stubGlobal('navigator', { languages: ['zh-TW'] });
  setLocaleChoice('en');
  expect(windowLocale()).toBe('zh');
});

test('only a whole marker is one', () => {
  expect(localizeStoppedMarker(' (stopped) ', 'zh')).toBe('（已停止）');
  expect(localizeStoppedMarker('（已停止）', 'id')).toBe('(dihentikan)');
  expect(isStoppedMarker('(stopped) early')).toBe(false);
});
