import { afterEach, describe, expect, it, vi } from 'vitest';
import { changeEndpoint, endpoint, freshEndpoint } from '../state/endpoint.ts';
import { launchAssetPaths, readLaunchConfig, safeAssetPath } from './launch/launch-config.ts';
import { buildLaunchModel, truncateLabel } from './launch/launch-model.ts';
import { playLaunch } from './launch/launch-timeline.ts';
import { statusBarBackground, statusBarTone } from './launch/status-bar-color.ts';
import { followPage } from './page/follow-page.ts';
import { type PageMessage, readPageMessage } from './page/page-messages.ts';
import { errorHeadline, withError } from './page/preview-errors.ts';
import { paneWidth } from './pane-widths.ts';
import { refreshPreview } from './preview-actions.ts';
import { valuesOf, withChanges, withSaved, withSchema } from './tuning/tune-state.ts';

afterEach(() => void vi.useRealTimers());

const error = (message: string, path = '/') => ({ path, kind: 'error', message });
const item = (key: string, value: number) => ({ key, label: key, min: 0, max: 9, step: 1, value });

it.each([
  ['web', 0, 1440, 760],
  ['app', 0, 1440, 470],
  ['publish', 0, 1440, 800],
  ['web', 0, 1024, 418],
  ['web', 2000, 1200, 594],
  ['app', 100, 1440, 380],
  ['web', 700, 900, 380],
] as const)('the %s pane with %d chosen in a window of %d is %d wide', (view, chosen, window, width) => {
  expect(paneWidth(view, chosen, window)).toBe(width);
});

describe('what a page says', () => {
  it.each([
    [null, undefined],
    ['tova:painted', undefined],
    [{ type: 'tova:nav', path: { length: 1 } }, undefined],
    [
      { type: 'tova:nav', path: 'a'.repeat(400) },
      { type: 'tova:nav', path: 'a'.repeat(300) },
    ],
    [{ source: 'tova-preview', message: { text: 'x' } }, undefined],
    [
      { source: 'tova-preview', message: 'x'.repeat(1e6), kind: 7 },
      { type: 'error', error: error('x'.repeat(2000)) },
    ],
    [
      { type: 'tova:picked', tag: 'a', text: 'one\ntwo', path: [], href: 'x' },
      { type: 'tova:picked', element: { tag: 'a', text: 'one two', path: '', heading: '', page: '/' } },
    ],
    [
      {
        type: 'tova-tune:schema',
        items: [
          null,
          item('a', 1),
          item('a', 2),
          item('b-c', 1),
          item('d', Number.NaN),
          { ...item('e', 0), max: 0 },
        ],
      },
      { type: 'tova-tune:schema', items: [item('a', 2)] },
    ],
  ])('is checked and bounded (%#)', (data, message) => {
    expect(readPageMessage(data)).toEqual(message);
  });

  it('adds up to five different errors', () => {
    const told = [
      error(`${'a'.repeat(121)}\nat x`),
      error('b', '/first'),
      ...[...'bcdef'].map((it) => error(it)),
    ];
    const errors = told.reduce(withError, []);
    expect(errors.slice(1)).toEqual([error('b', '/first'), error('c'), error('d'), error('e')]);
    expect(errorHeadline(errors)).toBe(`${'a'.repeat(120)}… (+4)`);
  });

  it.each([
    ['after them', -1, []],
    ['before them', 1000, [error('x')]],
  ])('of errors holds for a page that was opened %s', (_when, age, left) => {
    endpoint.set(freshEndpoint('shop', 'pc'));
    followPage({ type: 'error', error: error('x') });
    followPage({ type: 'tova:opened', age });
    expect(endpoint.get()?.previewErrors).toEqual(left);
  });

  it('of a missing front page holds until another page opens', () => {
    endpoint.set(freshEndpoint('shop', 'pc'));
    const isMissing = (...messages: PageMessage[]) => {
      for (const message of messages) followPage(message);
      return endpoint.get()?.hasNoFrontPage === true;
    };
    expect(isMissing({ type: 'tova:opened', age: 0 }, { type: 'tova:no-front-page' })).toBe(true);
    expect(isMissing({ type: 'tova:opened', age: 0 })).toBe(false);
  });

  it('is kept only as long as the address stays', () => {
    const at = (url: string) => ({
      preview: { status: 'ready' as const, url, port: null, lanUrl: null, apiUrl: null, apiLanUrl: null },
    });
    const told = { previewErrors: [error('x')], framePath: '/cart', picking: true };
    endpoint.set(freshEndpoint('shop', 'pc'));
    for (const change of [at('http://localhost:1'), told, at('http://localhost:1')])
      changeEndpoint('shop', change);
    expect(endpoint.get()).toMatchObject(told);
    changeEndpoint('shop', at('http://localhost:2'));
    expect(endpoint.get()).toMatchObject({ previewErrors: [], framePath: '/', picking: false });
  });
});

it('opens a preview that had no front page anew where that should be', async () => {
  vi.useFakeTimers();
  endpoint.set({ ...freshEndpoint('shop', 'pc'), previewPath: '/a', framePath: '/b', hasNoFrontPage: true });
  const isOpen = refreshPreview();
  // The pane shows no frame meanwhile, so the next is a new one.
  expect(endpoint.get()).toMatchObject({ previewPath: '/', previewRestarting: true });
  await vi.runAllTimersAsync();
  await isOpen;
  expect(endpoint.get()?.previewRestarting).toBe(false);
});

it('counts a restart and the start that follows as one wait', () => {
  vi.useFakeTimers({ now: 1000 });
  const at = (status: 'starting' | 'ready', startedAt?: number) => ({
    preview: { status, startedAt, url: null, port: null, lanUrl: null, apiUrl: null, apiLanUrl: null },
  });
  endpoint.set(freshEndpoint('shop', 'pc'));
  changeEndpoint('shop', { previewRestarting: true });
  vi.setSystemTime(9000);
  changeEndpoint('shop', { ...at('starting'), previewRestarting: false });
  expect(endpoint.get()?.previewStartingSince).toBe(1000);
  changeEndpoint('shop', at('ready'));
  expect(endpoint.get()?.previewStartingSince).toBeUndefined();

  // Selected again while it still starts.
  endpoint.set(freshEndpoint('shop', 'pc'));
  changeEndpoint('shop', at('starting', 4000));
  expect(endpoint.get()?.previewStartingSince).toBe(4000);
  vi.useRealTimers();
});

it('keeps unsaved tuning over reloads, and what could not be saved', () => {
  const tuned = withChanges([item('speed', 1), item('size', 1)], { speed: 5, size: 3 });
  const echoed = withSchema(tuned, [item('speed', 5), item('size', 3)]);
  expect(echoed).toEqual(tuned);
  expect(valuesOf(withSchema(tuned, [item('speed', 1), item('new', 2)]))).toEqual({ speed: 5, new: 2 });
  expect(withSaved(tuned, tuned.changes, ['size'])).toEqual({
    items: [item('speed', 5), item('size', 1)],
    changes: { size: 3 },
  });
});

describe("an app's launch", () => {
  const settings = {
    name: '__APP_NAME__',
    icon: './icon.png',
    android: { adaptiveIcon: { foregroundImage: 'front.png', backgroundColor: '#123' } },
    plugins: ['expo-router', ['expo-splash-screen', { image: 'splash.png', imageWidth: 0 }]],
  };

  it.each([{ expo: settings }, settings])('is read with or without an expo object (%#)', (appJson) => {
    expect(launchAssetPaths(appJson)).toEqual(['icon.png', 'splash.png', 'front.png']);
    expect(readLaunchConfig(appJson, ' Fern ', 'ios')).toMatchObject({
      name: 'Fern',
      adaptive: null,
      splash: { width: 200, background: '#ffffff' },
    });
  });

  it.each(['https://x/a.png', 'C:\\a.png', '/a.png', './../a.png', ' ', 7])('ignores the path %j', (path) => {
    expect(safeAssetPath(path)).toBeNull();
  });

  it.each([
    ['android', ['icon.png', 'front.png', 'splash.png'], ['icon.png'], 'adaptive', null],
    ['ios', ['icon.png', 'front.png', 'splash.png'], ['icon.png'], 'image', 'default'],
    ['android', ['icon.png'], [], 'image', 'missing'],
    ['ios', ['splash.png'], [], 'placeholder', 'missing'],
  ] as const)(
    'on %s with %j, %j the template’s, shows an icon of kind %s',
    (os, read, defaults, kind, tip) => {
      const urls = new Map(read.map((path) => [path, `blob:${path}`]));
      expect(buildLaunchModel({ appJson: settings, urls, defaults }, '', os)).toMatchObject({
        name: 'App',
        icon: { kind },
        tip,
      });
    },
  );

  it.each([
    ['abcdefghijkl', 'ios', 'abcdefghijkl'],
    ['abcdefghijklm', 'ios', 'abcdefghijk…'],
    ['abcdefghi  kl', 'android', 'abcdefghi…'],
    ['一二三四五六', 'android', '一二三四五…'],
    ['abcdefghi👩‍👩‍👧xy', 'ios', 'abcdefghi👩‍👩‍👧…'],
  ] as const)('labels %s on %s as %s', (name, os, label) => {
    expect(truncateLabel(name, os)).toBe(label);
  });

  it.each([
    ['rgb(255, 255, 255)', {}, 'rgb(255, 255, 255)', 'dark'],
    ['rgb(20 40 90 / 0.9)', {}, 'rgb(20 40 90 / 0.9)', 'light'],
    ['rgba(0, 0, 0, 0)', { backgroundColor: '#fe9' }, '#fe9', 'dark'],
    ['rgb(0,0,0) url(http://x/y)', { userInterfaceStyle: 'dark' }, '#000000', 'light'],
    ['#fff0', null, '#ffffff', 'dark'],
  ])('colours the status bar over %s', (top, appJson, background, tone) => {
    expect(statusBarBackground(top, appJson)).toBe(background);
    expect(statusBarTone(background)).toBe(tone);
  });

  it.each([
    [false, true, { home: 0, press: 520, zoom: 760, splash: 1200, fade: 2000, done: 2450 }],
    [false, false, { home: 0, press: 520, zoom: 760, splash: 1200, fade: 3200, done: 3650 }],
    [true, true, { splash: 0, fade: 800, done: 1100 }],
  ])('keeps its times (reduced motion %s, page loaded %s)', (reducedMotion, loaded, times) => {
    vi.useFakeTimers({ now: 0 });
    const began: Record<string, number> = {};
    const onPhase = (phase: string) => {
      began[phase] ??= Date.now();
    };
    playLaunch({ reducedMotion, isLoaded: () => loaded, onPhase });
    vi.runAllTimers();
    expect(began).toEqual(times);
  });
});
