/*
 * Checks the bridge's declarations as plain data: the form of the channel names, the match between
 * members and channels, and the arguments that reach a handler. The lists of members and channels
 * are derived from the real exports, so additions are covered without editing the first two tests,
 * while argument cases are written by hand. No window or handler is involved, because
 * `sentArguments` calls `send` directly.
 */
import { expect, test } from 'vitest';
import * as channelTables from './channels.ts';
import { type AnyRequest, sentArguments } from './contract.ts';
import { bridgeMembers as page } from './index.ts';

const members = Object.entries(page);
/**
 * Flattens every table exported by `channels.ts`, so that module must export nothing but tables of
 * channel names.
 */
const channels = Object.values(channelTables).flatMap((table) => Object.values(table));
const rect = { x: 1, y: 2, width: 30, height: 40 };
const source = { type: 'folder', path: '/code' };

test('every channel has one name of its own, made of an area and an action', () => {
  // A set drops duplicates, so one name used twice makes it smaller than the list.
  expect(new Set(channels).size).toBe(channels.length);
  // Filtering for offenders makes a failure print the bad names. `a:b` and `a-b:c:d` match; `a`,
  // `a:B` and `a:b:c:d` don't.
  expect(channels.filter((name) => !/^[a-z]+(-[a-z]+)*(:[a-z]+(-[a-z]+)*){1,2}$/.test(name))).toEqual([]);
});

test('the members reach every channel, and events are the ones that begin with "on"', () => {
  // Compared as sets because two members may share a channel, as `suggestReleaseListing` and
  // `suggestReleaseChoices` do.
  expect(new Set(members.map(([, member]) => member.channel))).toEqual(new Set(channels));
  const events = members.filter(([, member]) => member.kind === 'event').map(([name]) => name);
  expect(events).toEqual(members.map(([name]) => name).filter((name) => /^on[A-Z]/.test(name)));
});

// Each row holds a label, the member, the page's arguments and the handler's argument list. The
// outer brackets of the last column are that list: `['p', true]` means two arguments, `[{ … }]`
// one record.
test.each<[string, AnyRequest, unknown[], unknown[]]>([
  [
    'several values as one record',
    page.chatPage,
    ['p', 40, 'r'],
    [{ projectId: 'p', before: 40, revision: 'r' }],
  ],
  ['values apart', page.deleteProject, ['p', true], ['p', true]],
  ['a single value as a record', page.createReviewLogin, ['p'], [{ projectId: 'p' }]],
  ['a rectangle unfolded', page.previewSnap, ['p', rect], [{ projectId: 'p', ...rect }]],
  [
    'a repository unfolded',
    page.adoptProject,
    ['Shop', { url: 'u', token: 't' }, ['en']],
    [{ name: 'Shop', url: 'u', token: 't', languages: ['en'] }],
  ],
  ['a member unfolded', page.shareRemove, ['p', { invite_id: 'i' }], [{ projectId: 'p', invite_id: 'i' }]],
  ['a store record unfolded', page.storeAscCreate, ['p', { sku: 's' }], [{ projectId: 'p', sku: 's' }]],
  [
    'an icon unfolded',
    page.replaceAppIcon,
    ['p', { backgroundColor: '#fff' }],
    [{ projectId: 'p', backgroundColor: '#fff' }],
  ],
  [
    'a signing key unfolded',
    page.publishUploadKeystore,
    ['p', { storePassword: 'x' }],
    [{ projectId: 'p', storePassword: 'x' }],
  ],
  [
    'a step of a renaming',
    page.renameStep,
    [{ projectId: 'p', store: 'Shop' }, 'play'],
    [{ projectId: 'p', store: 'Shop', step: 'play' }],
  ],
  ['the usual permissions', page.publishMediaBlock, ['p'], ['p']],
  ['named permissions', page.publishMediaBlock, ['p', ['CAMERA']], [{ projectId: 'p', perms: ['CAMERA'] }]],
  ['the usual declaration', page.publishMediaDraft, ['p'], ['p']],
  ['a named declaration', page.publishMediaDraft, ['p', 'contacts'], [{ projectId: 'p', kind: 'contacts' }]],
  [
    'a question about a listing',
    page.suggestReleaseChoices,
    ['p', 'id', 'health', 'sleep'],
    [{ projectId: 'p', language: 'id', choices: { field: 'health', hint: 'sleep' } }],
  ],
  ['a wish for pictures', page.chatHistory, ['p'], [{ projectId: 'p', includeShots: true }]],
  [
    'the mode of a website',
    page.importProject,
    ['Shop', ['pc'], source],
    [{ name: 'Shop', targets: ['pc'], source, mode: 'web' }],
  ],
  ['at most eight pictures', page.captureReleaseShots, ['p'], [{ projectId: 'p', max: 8 }]],
  ['no wish to ask Google Play', page.releaseWorkflow, ['p'], [{ projectId: 'p', refresh: false }]],
])('sends %s', (_, request, params, sent) => {
  // `toEqual` ignores keys that are `undefined`, so optional values the page left out needn't be
  // listed in a row.
  expect(sentArguments(request, params)).toEqual(sent);
});
