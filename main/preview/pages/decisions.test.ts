import { expect, test } from 'vitest';
import { Listeners } from '../../../desktop/listeners.ts';
import type { HiddenPage, HiddenPageEvents, WebRequest } from '../../../desktop/windows.ts';
import { devNoisePattern, isWrite, localNetworkUrl } from './addresses.ts';
import { isMostlyOneColor } from './one-color.ts';
import { isConsoleNoise, isCrashError } from './watching/console-lines.ts';
import { PageTraffic } from './watching/page-traffic.ts';

test.each([
  ['http://localhost:3000/_next/webpack-hmr?id=1', true],
  ['http://localhost:3000/_next/hmr?id=1', true],
  ['http://localhost:3000/base/__nextjs_original-stack-frames', true],
  ['http://localhost:8081/symbolicate', true],
  ['http://localhost:8081/message?role=ios', true],
  ['http://localhost:3000/api/message', false],
  ['http://localhost:3000/chat/logs', false],
  ['http://localhost:3000/messages', false],
  ['http://localhost:3000/save?next=/_next/webpack-hmr', false],
  ['http://localhost:3000/save?next=http://x/hot', false],
])('%s belongs to the development server: %s', (url, isNoise) => {
  expect(devNoisePattern.test(url)).toBe(isNoise);
});

test('a page may be called like a part of the development server', () => {
  const request = { method: 'POST', url: 'http://localhost:3000/message', headers: {} };
  expect(isWrite(request)).toBe(false);
  expect(isWrite({ ...request, kind: 'Document' })).toBe(true);
  expect(isWrite({ ...request, headers: { 'Next-Action': 'a1' } })).toBe(true);
});

test.each([
  ['http://localhost:3000/', true],
  ['http://shop.tova.localhost:3000/', true],
  ['https://172.31.0.1/x', true],
  ['http://172.32.0.1/', false],
  ['http://localhost.example.com/', false],
])('%s is near: %s', (url, isNear) => {
  expect(localNetworkUrl.test(url)).toBe(isNear);
});

test.each([
  ['Uncaught TypeError: a.b is not a function', true],
  ['[页面崩溃] crashed', true],
  ['user is not defined', true],
  ['The theme is not defined_here', false],
  ['Warning: Invariant Violation', false],
  ['Uncaught Error: Haptics.tap is not available on web', false],
  ['Could not save', false],
])('%s is a crash: %s', (text, isCrash) => {
  expect(isCrashError(text)).toBe(isCrash);
});

test('noise is told from complaints', () => {
  expect(isConsoleNoise('http://localhost:1/a.js net::ERR_ABORTED')).toBe(true);
  expect(isConsoleNoise('Warning: Prop `style` did not match. Server: "a"')).toBe(true);
  expect(isConsoleNoise('Prop `style` did not match')).toBe(false);
});

/** `strays` pixels of another colour among a thousand. */
function picture(colour: number[], strays: number, stray = [200, 30, 30, 255]) {
  return Uint8Array.from(Array.from({ length: 1000 }, (_, at) => (at < strays ? stray : colour)).flat());
}

test.each([
  ['nothing', new Uint8Array(), true],
  ['black with four strays', picture([0, 0, 0, 255], 4), true],
  ['black with five strays', picture([0, 0, 0, 255], 5), false],
  ['white', picture([255, 255, 255, 255], 0), true],
  ['a shade at the edge of two buckets', picture([127, 127, 127, 255], 500, [128, 128, 128, 255]), true],
  ['two colours', picture([20, 20, 20, 255], 500), false],
])('one colour: %s', (_, bitmap, isOne) => {
  expect(isMostlyOneColor(bitmap, 1)).toBe(isOne);
});

test('a page is quiet once it has its answers, whatever the one before it left open', async () => {
  let time = 0;
  const clock = {
    now: () => time,
    sleep: async (ms: number) => {
      time += ms;
    },
  };
  const page = new Listeners<HiddenPageEvents>();
  const traffic = new PageTraffic({ clock });
  traffic.watch({ on: page.on.bind(page) } as unknown as HiddenPage);
  const ask = (url: string, kind: WebRequest['kind']) =>
    page.tell('request', { url, kind, frame: 'top', method: 'GET', headers: {}, from: '' });
  const quietAfter = async () => {
    const start = time;
    await traffic.waitUntilQuiet({ quietMs: 500, timeoutMs: 6000 });
    return time - start;
  };

  ask('/', 'Document');
  ask('/list', 'Fetch');
  page.tell('answered', { url: '/', status: 200 });
  expect(await quietAfter()).toBe(6000);
  ask('/en', 'Document');
  page.tell('answered', { url: '/en', status: 200 });
  expect(await quietAfter()).toBe(500);
});
