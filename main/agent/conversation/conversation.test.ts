import { appendFile, mkdir, mkdtemp, readdir, readFile, rm, symlink, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import type { ChatMessage } from '../../../shared/records/chat-message.ts';
import { exportReply } from './chat-documents.ts';
import { chatFile } from './chat-file.ts';
import { type Conversation, emptyConversation, withMessages, withReply } from './conversation.ts';
import { messageShots, saveShots } from './pictures.ts';
import { removeExchange } from './remove-exchange.ts';
import { runningMemory } from './running-memory.ts';
import { ConversationStore } from './store.ts';

const said = <Role extends ChatMessage['role']>(role: Role, id: string) => ({
  id,
  role,
  text: id,
  createdAt: '',
});
const idsOf = ({ messages }: { messages: ChatMessage[] }) => messages.map(({ id }) => id);

let dir: string;
let store: ConversationStore;
beforeEach(async () => {
  dir = await mkdtemp(join(tmpdir(), 'tova-chat-'));
  store = new ConversationStore();
});
const add = (...messages: ChatMessage[]) => store.change(dir, (stored) => withMessages(stored, ...messages));

describe('the store', () => {
  test('leaves out the details of a message that have a wrong shape, and nothing else', async () => {
    const sound = { ...said('assistant', 'a'), sha: 'abc', ofLaterVersion: 1 };
    const wrong = { tools: [null], checks: 7, ask: { question: {} }, brief: 'x', shots: null };
    await mkdir(join(dir, '.velmora'));
    await writeFile(chatFile(dir), JSON.stringify({ messages: [{ ...sound, ...wrong }], history: [] }));
    expect((await store.page(dir)).messages).toEqual([sound]);
  });

  test('has room for a change before what belongs to it happens, and changes nothing when that fails', async () => {
    await add(said('user', 'old'));
    const after = (stored: Conversation) => withMessages(stored, said('user', 'new'));
    let inStore: boolean[] = [];
    const together = async () => {
      const files = (await readdir(join(dir, '.velmora'))).filter((name) => name.startsWith('chat.json'));
      const texts = await Promise.all(files.map((name) => readFile(join(dir, '.velmora', name), 'utf8')));
      inStore = [
        texts.some((text) => text.includes('new')),
        idsOf(await new ConversationStore().read(dir)).includes('new'),
      ];
      throw new Error('no files');
    };
    await expect(store.change(dir, after, together)).rejects.toThrow('no files');
    expect(inStore).toEqual([true, false]);
    expect(idsOf(await store.read(dir))).toEqual(['old']);

    const takeBack = vi.fn(async () => {});
    const withoutPlace = async () => {
      await rm(chatFile(dir));
      await mkdir(join(chatFile(dir), 'in the way'), { recursive: true });
      return takeBack;
    };
    await expect(store.change(dir, after, withoutPlace)).rejects.toThrow();
    expect(takeBack).toHaveBeenCalledOnce();
  });

  test('leaves out a message whose id would bring the window down', async () => {
    const messages = ['constructor', '__proto__', 'a'].map((id) => ({ ...said('assistant', 'a'), id }));
    await mkdir(join(dir, '.velmora'));
    await writeFile(chatFile(dir), JSON.stringify({ messages, history: [] }));
    expect(idsOf(await store.page(dir))).toEqual(['a']);
  });

  test('pages from the newest message back, and begins again when the chat has changed', async () => {
    expect(await store.page(dir)).toMatchObject({ messages: [], total: 0, nextBefore: null });
    await add(...Array.from({ length: 85 }, (_, number) => said('user', String(number))));
    const { revision } = await store.page(dir);
    const spans = [];
    for (const before of [undefined, 45, 5]) {
      const page = await store.page(dir, before, revision);
      spans.push([idsOf(page)[0], idsOf(page).at(-1), page.nextBefore]);
    }
    expect(spans).toEqual([
      ['45', '84', 45],
      ['5', '44', 5],
      ['0', '4', null],
    ]);
    await add(said('user', 'new'));
    expect(await store.page(dir, 5, revision)).toMatchObject({ reset: true, total: 86, nextBefore: 46 });
    expect(idsOf({ messages: await store.findMessages(dir, ['3', 'new', 'constructor']) })).toEqual([
      '3',
      'new',
    ]);
  });

  test('sees through a damaged page and an edit from outside', async () => {
    await add(said('user', 'a'), said('user', 'b'));
    const view = join(dir, '.velmora/chat-view');
    const { generation } = JSON.parse(await readFile(join(view, 'index.json'), 'utf8'));
    await writeFile(join(view, generation, '0.json'), '[]');
    expect(idsOf(await store.page(dir))).toEqual(['a', 'b']);
    await writeFile(chatFile(dir), JSON.stringify({ messages: [said('user', 'c')], history: [] }));
    expect(idsOf(await store.page(dir))).toEqual(['c']);
    expect(await readdir(view)).toHaveLength(2);
  });

  test('loses none of the changes made at the same time, nor a rating', async () => {
    await add(said('assistant', 'reply'));
    await Promise.all([add(said('user', 'a')), store.rate(dir, 'reply', 1), add(said('system', 'b'))]);
    const { messages } = await store.read(dir);
    expect(messages).toMatchObject([{ id: 'reply', rating: 1 }, { id: 'a' }, { id: 'b' }]);
    await expect(store.rate(dir, 'nobody', 1)).rejects.toThrow('MESSAGE_NOT_FOUND');
  });

  test.each([
    { damaged: [''], left: ['1', '2'] },
    { damaged: ['', '.bak'], left: ['1'] },
  ])('comes back from a backup when $damaged is damaged', async ({ damaged, left }) => {
    for (const id of ['1', '2', '3']) await add(said('user', id));
    for (const ending of damaged) await writeFile(chatFile(dir) + ending, '{"messages":');
    const page = await store.page(dir);
    expect([idsOf(page), page.recovered]).toEqual([left, true]);
    const aside = (await readdir(join(dir, '.velmora'))).find((name) => name.includes('.corrupt-')) ?? '';
    expect(await readFile(join(dir, '.velmora', aside), 'utf8')).toBe('{"messages":');
  });

  test('touches nothing when nothing can be read', async () => {
    await add(said('user', '1'));
    await rm(`${chatFile(dir)}.bak`);
    await writeFile(chatFile(dir), 'torn');
    for (const attempt of [store.page(dir), add(said('user', '2'))].map((one) =>
      one.catch((error) => error),
    )) {
      expect(await attempt).toMatchObject({ code: 'CHAT_STORAGE_CORRUPT', forUser: true });
    }
    expect(await readFile(chatFile(dir), 'utf8')).toBe('torn');
  });
});

describe('deleting an exchange', () => {
  /** One exchange for each epoch given, with two entries of the history. */
  const talk = (...epochs: number[]) =>
    epochs.reduce<Conversation>((before, epoch, number) => {
      const asked = withMessages(before, said('user', `q${number}`), {
        ...said('user', `s${number}`),
        steer: 'delivered',
      });
      const history = [
        ...before.history,
        ...['q', 'a'].map((text) => ({ role: 'user' as const, content: text + number })),
      ];
      return withReply(asked, said('assistant', `a${number}`), { history, epoch });
    }, emptyConversation());

  test('cuts its share out of the history and moves later cursors', () => {
    const { conversation, memoryReset } = removeExchange(talk(0, 0, 0), 'q1');
    expect(idsOf(conversation)).toEqual(['q0', 's0', 'a0', 'q2', 's2', 'a2']);
    expect(conversation.history.map(({ content }) => content)).toEqual(['q0', 'a0', 'q2', 'a2']);
    expect([conversation.cursors, memoryReset]).toEqual([{ a0: 2, a2: 4 }, false]);
  });

  test('makes the model forget everything when the history was summed up since', () => {
    expect(removeExchange(talk(0, 1), 'q0')).toMatchObject({
      conversation: { history: [], epoch: 1 },
      memoryReset: true,
    });
    expect(() => removeExchange(talk(0), 's0')).toThrow('MESSAGE_NOT_FOUND');
  });
});

test('pictures are read only from our own folder', async () => {
  const [shot = ''] = await saveShots(dir, [Buffer.from('png')]);
  await writeFile(join(dir, '.env.local'), 'secret');
  await symlink(join(dir, '.env.local'), join(dir, '.velmora/link.png'));
  const images = ['.env.local', '.velmora/../.env.local', '.velmora/link.png', join(dir, '.env.local')];
  const shots = await messageShots(dir, [
    { ...said('user', 'hostile'), images },
    { ...said('assistant', 'windows'), shots: [shot.replaceAll('/', '\\')] },
  ]);
  expect(shots).toEqual({ windows: [`data:image/png;base64,${btoa('png')}`] });
});

test('a saved reply is named by its first line and never replaces another', async () => {
  const save = (text: string) => exportReply(dir, text, '2026-03-04T05:06');
  expect(await save('## Release notes!\nAll new')).toBe('docs/澄舟回复/Release notes-20260304-0506.md');
  expect(await save('Release notes')).toBe('docs/澄舟回复/Release notes-20260304-0506-2.md');
  expect(await save('***')).toBe('docs/澄舟回复/reply-20260304-0506.md');
  expect(await save('../../up')).toBe('docs/澄舟回复/.. .. up-20260304-0506.md');
  const longest = `${'好'.repeat(27)}-20260304-0506.md`;
  expect(await save('好'.repeat(30)), 'more bytes fit into no archive').toBe(`docs/澄舟回复/${longest}`);
  await expect(save('  ')).rejects.toThrow('EMPTY_REPLY');

  await rm(join(dir, 'docs'), { recursive: true });
  await symlink(
    await mkdir(`${dir}-outside`, { recursive: true }).then(() => `${dir}-outside`),
    join(dir, 'docs'),
  );
  await expect(save('Elsewhere')).rejects.toThrow('leads out of the project');
});

test('the steps of a running turn are found by its message, but for a line that a crash has cut off', async () => {
  await mkdir(join(dir, '.velmora'));
  const memory = runningMemory(dir);
  const step = (content: string) => [{ role: 'assistant' as const, content }];
  for (const [turn, content] of Object.entries({ old: 'a', new: 'b' })) memory.add(turn, step(content));
  for (const content of ['half of c', 'more of c']) memory.add('new', step(content), true);
  memory.add('new', step('c'));
  memory.add('new', step('half of d'), true);
  const file = join(dir, '.velmora/running-turn.jsonl');
  await expect.poll(() => readFile(file, 'utf8').catch(() => '')).toContain('of d');
  await appendFile(file, '{"turn":"new","messages":[{"role":"assis');
  expect((await runningMemory(dir).read()).get('new')).toEqual(['b', 'c', 'half of d'].flatMap(step));
  await memory.drop();
  expect(await memory.read()).toEqual(new Map());
});
