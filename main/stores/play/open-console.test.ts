/*
 * Checks how console addresses are told apart, and how `openDeveloperConsole` reacts to a sequence
 * of them, with no browser. `openAlong` makes a page whose address changes with each look and a
 * clock that moves only when the code sleeps, so fifteen minutes of waiting pass at once.
 */
import { expect, test, vi } from 'vitest';
import { appText } from '../../settings/language.ts';
import type { ConsolePage } from './chrome/console-page.ts';
import { classifyConsoleUrl } from './console-addresses.ts';
import { openDeveloperConsole } from './open-console.ts';

const play = 'https://play.google.com/console';
const login = 'https://accounts.google.com/v3/signin';

// Host and scheme must match exactly: a longer host that merely begins alike, or plain `http`, is
// `other`.
test.each([
  ['https://accounts.google.co.id/x', 'login'],
  [`${play}/u/2/developers/1234567/app-list`, 'ready'],
  [`${play}/developers/12345`, 'other'],
  [`${play}/u/0/signup`, 'signup'],
  [`${play}/u/1/developers/?hl=en`, 'choose'],
  [`${play}/about/`, 'marketing'],
  ['https://play.google.com.example.com/console/developers/1234567', 'other'],
  ['http://play.google.com/console/developers/1234567', 'other'],
])('%s is %s', (address, kind) => expect(classifyConsoleUrl(address)).toBe(kind));

/** Each look finds the next address, and the last one stays. */
function openAlong(...addresses: string[]) {
  let looks = 0;
  const url = () => addresses[Math.min(looks, addresses.length - 1)] ?? '';
  const page = {
    url,
    // The address and `location.href` agree, so a console home counts as reached; the chooser's
    // probe gets its `ok` here too.
    js: async (script) => (script === 'location.href' ? url() : 'ok'),
    goto: vi.fn(),
    show: vi.fn(),
    close: vi.fn(),
    closed: () => false,
    onClosed: vi.fn(),
  } satisfies ConsolePage;
  const chrome = { open: async () => page, manualLogin: vi.fn(), memo: { get: vi.fn(), set: vi.fn() } };
  const statuses: string[] = [];
  const clock = { now: () => looks * 1500, sleep: async () => void looks++ };
  return {
    page,
    chrome,
    statuses,
    opened: openDeveloperConsole(chrome, (one) => statuses.push(one), '…', clock),
  };
}

// Three looks at the sign-in stay below the limit of four, and the chooser sets the count back to
// 0. The chooser appears twice, yet `choose` is reported once.
test('passing the sign-in asks for none, and the chooser is brought forward once', async () => {
  const chooser = `${play}/developers`;
  const { opened, statuses, chrome } = openAlong(
    login,
    login,
    login,
    chooser,
    login,
    chooser,
    `${chooser}/1234567?x`,
  );
  expect((await opened).base).toBe(`${play}/u/0/developers/1234567`);
  expect(statuses).toEqual(['choose']);
  expect(chrome.memo.set).toHaveBeenCalledWith('1234567');
});

// Three openings have two manual sign-ins between them. Each opening closes its page, hence one
// close more than sign-ins.
test.each([
  [login, 'play.signInFailed', 2],
  [`${play}/signup`, 'play.noDeveloperAccount', 0],
  [`${play}/developers`, 'play.noAccountChosen', 0],
] as const)('staying at %s ends with %s', async (address, key, signIns) => {
  const { opened, page, chrome } = openAlong(address);
  await expect(opened).rejects.toThrow(appText(key, { suffix: '…' }));
  expect(chrome.manualLogin).toHaveBeenCalledTimes(signIns);
  expect(page.close).toHaveBeenCalledTimes(signIns + 1);
});
