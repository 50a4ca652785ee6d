import { expect, onTestFinished, test, vi } from 'vitest';
import { temporaryFolder } from '../../desktop/windows/testing.ts';
import type { ClickedPoint } from '../../desktop/windows.ts';
import { bridgeMembers } from '../../shared/bridge/index.ts';
import type { StartState } from '../../shared/bridge/start-state.ts';
import { WindowTheme } from '../settings/theme.ts';
import { contextMenu } from './window/context-menu.ts';
import { withFirstFrame } from './window/first-page.ts';
import { bridgeTable } from './window/main-window.ts';
import { localPreviewUrlPattern } from './window/preview-frames.ts';
import { windowSize } from './window/window-size.ts';

test.each([
  [
    { width: 1366, height: 768 },
    undefined,
    { width: 1326, height: 728, smallest: { width: 1024, height: 640 } },
  ],
  [
    { width: 2560, height: 1400 },
    '1280 x 800',
    { width: 1440, height: 900, smallest: { width: 1024, height: 640 } },
  ],
  [
    { width: 1100, height: 600 },
    undefined,
    { width: 1060, height: 600, smallest: { width: 1024, height: 600 } },
  ],
  [
    { width: 1366, height: 768 },
    '1280x800',
    { width: 1280, height: 800, smallest: { width: 1024, height: 640 } },
  ],
])('on a screen of %o with %o', (workArea, forced, size) => {
  expect(windowSize(workArea, forced)).toEqual(size);
});

test.each([
  ['http://localhost:3000/', true],
  ['http://shop.tova.localhost:3000/', true],
  ['https://127.0.0.1/a', true],
  ['http://[::1]:5173/x?y', true],
  ['http://127.0.0.2:3000/', false],
  ['http://localhost.evil.example/', false],
  ['http://localhost:3000', false],
])('%s is a preview: %s', (url, expected) => {
  expect(localPreviewUrlPattern.test(url)).toBe(expected);
});

test('the page brings its theme and its state along, whatever a product is called', async () => {
  const folder = await temporaryFolder();
  onTestFinished(folder.remove);
  const theme = new WindowTheme(folder.path);
  await theme.set(undefined, 'dark', true);
  const [kind, template, createdAt, updatedAt] = ['web', 'web-next', '', ''] as const;
  const name = '</script><script>$&';
  const state: StartState = {
    auth: { user: null, cloudUrl: '', llmRoute: 'none' },
    onboarding: { welcomed: false, hints: {} },
    projects: [{ id: 'a', name, slug: 'a', dir: 'a', kind, template, createdAt, updatedAt }],
    running: [],
  };
  const page = await withFirstFrame('<html lang="en"><title></title>', state, theme);
  expect(page).toContain('<html data-theme="dark" lang="en">');
  expect(JSON.parse(/json" id="[^"]+">(.*?)<\/script>/.exec(page)?.[1] ?? '')).toEqual(state);
});

test('the page gets every member of the contract', () => {
  const { requests, silent = [], events, fixed } = bridgeTable();
  expect([...requests, ...silent, ...Object.keys(events)].sort()).toEqual(Object.keys(bridgeMembers).sort());
  expect(Object.keys(fixed)).toEqual(['forcedLocale']);
});

const plainText: ClickedPoint = {
  editable: false,
  can: { cut: false, copy: false, paste: false },
  selection: '',
  link: '',
};
const labels = (point: Partial<ClickedPoint>, actions = { perform: vi.fn(), copyText: vi.fn() }) =>
  contextMenu({ ...plainText, ...point }, actions).map(({ label }) => label ?? '—');

test('a right-click offers what the place allows', () => {
  expect(labels({})).toEqual([]);
  expect(labels({ selection: '  ' })).toEqual([]);
  expect(labels({ selection: 'word', link: 'https://a.example' })).toEqual(['Copy', '—', 'Copy Link']);
  expect(labels({ link: 'mailto:a@b.example' })).toEqual([]);
  expect(labels({ editable: true })).toEqual(['Cut', 'Copy', 'Paste', '—', 'Select All']);
});
