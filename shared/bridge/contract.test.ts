import { expect, test } from 'vitest';
import * as channelTables from './channels.ts';
import { type AnyRequest, sentArguments } from './contract.ts';
import { bridgeMembers } from './index.ts';

const { adoptProject, captureReleaseShots, chatHistory, chatPage, deleteProject } = bridgeMembers;
const { createReviewLogin, importProject, previewSnap, shareRemove, track } = bridgeMembers;

const channels = Object.values(channelTables).flatMap((table) => Object.values(table));
const members = Object.entries(bridgeMembers);

const rect = { x: 1, y: 2, width: 30, height: 40 };
const source = { type: 'folder', path: '/code' };

test('every channel has one name of its own, made of an area and an action', () => {
  expect(channels).toHaveLength(272);
  expect(new Set(channels).size).toBe(channels.length);
  expect(channels.filter((name) => !/^[a-z]+(-[a-z]+)*(:[a-z]+(-[a-z]+)*){1,2}$/.test(name))).toEqual([]);
});

test('the members reach every channel, and events are the ones that begin with "on"', () => {
  expect(members).toHaveLength(273);
  expect(new Set(members.map(([, member]) => member.channel))).toEqual(new Set(channels));
  const events = members.filter(([, member]) => member.kind === 'event').map(([name]) => name);
  expect(events).toHaveLength(12);
  expect(events).toEqual(members.map(([name]) => name).filter((name) => /^on[A-Z]/.test(name)));
});

test.each<[string, AnyRequest, unknown[], unknown[]]>([
  ['several values as one record', chatPage, ['p', 40, 'r'], [{ projectId: 'p', before: 40, revision: 'r' }]],
  ['values apart', deleteProject, ['p', true], ['p', true]],
  ['values apart, unanswered', track, ['ui.open', { tab: 'chat' }], ['ui.open', { tab: 'chat' }]],
  ['a single value as a record', createReviewLogin, ['p'], [{ projectId: 'p' }]],
  ['a rectangle unfolded', previewSnap, ['p', rect], [{ projectId: 'p', ...rect }]],
  [
    'a repository unfolded',
    adoptProject,
    ['Shop', { url: 'https://git.test/a/b', token: 't' }, ['en']],
    [{ name: 'Shop', url: 'https://git.test/a/b', token: 't', languages: ['en'] }],
  ],
  ['a member unfolded', shareRemove, ['p', { invite_id: 'i' }], [{ projectId: 'p', invite_id: 'i' }]],
  ['pictures unless refused', chatHistory, ['p'], [{ projectId: 'p', includeShots: true }]],
  [
    'a website unless told otherwise',
    importProject,
    ['Shop', ['pc'], source],
    [{ name: 'Shop', targets: ['pc'], source, mode: 'web' }],
  ],
  ['at most eight pictures', captureReleaseShots, ['p'], [{ projectId: 'p', max: 8 }]],
])('sends %s', (_, request, params, sent) => {
  expect(sentArguments(request, params)).toEqual(sent);
});
