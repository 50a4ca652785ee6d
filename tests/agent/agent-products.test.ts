import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import { pathExists } from '../../common/files/walk-files.ts';
import type { VelmoraBridge } from '../../shared/bridge/index.ts';
import { bridgeOf, brief, calling, signIn } from '../support/agent.ts';
import { withWebsitePackages } from '../support/products/website-packages.ts';
import { type RunningTova, startTova } from '../support/start-tova.ts';

let tova: RunningTova;
let bridge: VelmoraBridge;

withWebsitePackages(async () => {
  tova = await startTova();
  bridge = bridgeOf(tova.page);
  await signIn(tova);
});

beforeEach(async () => {
  await tova.cloud.reset();
});

const modelCalls = async () => JSON.stringify(await tova.cloud.requests('/api/llm/v1/chat/completions'));
const edit = (path: string, from: string, to: string) =>
  calling('edit_file', { path, old_text: from, new_text: to });

test('a game that breaks only in play is caught by the playtest and repaired', async () => {
  const { id } = await bridge.createProject('Rings', 'game');
  const game = { genre: 'Arcade', controls: 'Tap', session: '30 seconds', references: [] };
  const [sound, broken] = ['secondsLeft -= seconds;', 'secondsLeft -= JSON.parse("null").seconds;'];
  await tova.cloud.model({
    when: { kind: 'system' },
    answers: [
      calling('save_brief', { ...brief, game, status: 'confirmed' }),
      edit('src/game/game.ts', sound, broken),
      calling('start_preview'),
      { text: 'The clock runs.' },
      edit('src/game/game.ts', broken, 'secondsLeft -= seconds * 2;'),
      { text: 'Now it does.' },
    ],
  });
  const { reply } = await bridge.chatSend(id, 'A game with a clock, no questions');
  expect(reply.turnOutcome).toBe('complete');
  expect(reply.checks).toContainEqual(expect.objectContaining({ kind: 'preview', ok: true, repaired: true }));
  expect(await modelCalls()).toContain("reading 'seconds'");
  expect((await bridge.chatShots(id, [reply.id]))[reply.id]).not.toHaveLength(0);
});

test("one message reaches a website and its app in turn, and the app's errors are repaired", async ({
  skip,
}) => {
  const website = await bridge.createProject('Tool shed', 'web');
  const app = await bridge.createProjectFromWeb('Tool shed', website.id, 'native').catch((error: Error) => {
    // Only the packages of websites come with the application.
    if (!/install/i.test(error.message)) throw error;
    return skip(`The packages of apps can't be had: ${error.message}`);
  });
  const screen = (value: string) =>
    calling('write_file', {
      path: 'app/index.tsx',
      content: `import { Text } from "react-native";\n\nexport default function HomeScreen() {\n  const tools: string[] = ${value};\n  return <Text>Borrow one of {tools.length} tools from your neighbours</Text>;\n}\n`,
    });
  const server = (value: string) =>
    calling('write_file', { path: 'server/src/tool.ts', content: `export const tool: string = ${value};\n` });
  await tova.cloud.model(
    { when: { kind: 'route' }, answers: [{ text: 'Both.' }] },
    {
      when: { kind: 'system', project: website.id },
      answers: [{ text: 'The website has its list already.' }],
    },
    {
      when: { kind: 'system', project: app.id },
      answers: [
        ...[screen('2'), server('2'), calling('start_preview'), { text: 'The list is there.' }],
        ...[screen('JSON.parse("null")'), server('"saw"'), { text: 'The type is right.' }],
        ...[screen('["ladder"]'), calling('inspect_preview'), { text: 'The screen opens.' }],
      ],
    },
  );
  const key = `ghp_${'a'.repeat(24)}`;
  const result = await bridge.productChatSend(app.id, 'both', `Show the list everywhere, with ${key}`);

  expect(result).toMatchObject({
    scope: 'both',
    routedBy: 'model',
    turns: [{ projectId: website.id }, { projectId: app.id }],
  });
  const [first, second] = result.turns.map((turn) => turn.result.reply);
  expect(second).toMatchObject({
    turnOutcome: 'complete',
    changeScope: 'both',
    productTurnId: first?.productTurnId,
  });
  expect(second?.checks?.slice(0, 2)).toMatchObject([
    { kind: 'typecheck', ok: true, repaired: true },
    { kind: 'preview', ok: true, repaired: true },
  ]);
  expect(second?.shots).not.toHaveLength(0);
  const calls = await modelCalls();
  expect([calls.includes('assistant: The website has its list already.'), calls.includes(key)]).toEqual([
    true,
    false,
  ]);
  expect(calls).toContain('src/tool.ts(1,14): error TS2322');
  expect(await readFile(join(app.dir, 'server/.env.local'), 'utf8')).toContain(key);
  expect(await pathExists(join(website.dir, '_import/app/app/index.tsx'))).toBe(true);

  await tova.cloud.reset();
  expect(await bridge.productChatSend(app.id, 'both', '谢谢！')).toMatchObject({
    scope: 'app',
    routedBy: 'here',
  });
});
