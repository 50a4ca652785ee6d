import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { type BenchRow, inMs, percentile } from '../../common/bench.ts';
import type { controlCloud } from '../../dev/cloud/control/client.ts';
import { emptyConversation } from '../../main/agent/conversation/conversation.ts';
import { newMessage } from '../../main/agent/conversation/new-message.ts';
import { ConversationStore } from '../../main/agent/conversation/store.ts';
import type { VelmoraBridge } from '../../shared/bridge/index.ts';
import type { ProjectRecord } from '../../shared/records/project.ts';
import { bridgeOf, signIn } from '../../tests/support/agent.ts';
import { withFreshTova } from '../../tests/support/with-fresh-tova.ts';

/** In the window's page. */
declare const velmora: VelmoraBridge;
declare const arrivals: number[];

interface Scene {
  page: Page;
  cloud: ReturnType<typeof controlCloud>;
  project: ProjectRecord;
}

/** A chat as the window has it, with the local cloud's scripted model. */
export async function benchAgent(): Promise<BenchRow[]> {
  return withFreshTova(async (page, cloud) => {
    await signIn({ page, cloud });
    const project = await bridgeOf(page).createProject('Bench', 'web');
    await addFiles(project, 1000);
    await storeChat(project, 500);
    const scene = { page, cloud, project };
    const [first = 0, ...later] = await sendToRequest(scene);
    const rows = [
      {
        name: 'Send to the model request (1,000 files, 500 messages)',
        ms: percentile(later, 0.5),
        limit: '300 ms',
      },
      { name: 'The same for the first message after the start', ms: first },
      { name: 'A streamed piece from the cloud to the page', ms: await pieceToPage(scene), limit: '10 ms' },
      { name: 'Stop to the stored reply', ms: await stopToReply(scene), limit: '1 s' },
      { name: 'Newest page of 10,000 messages', ms: await newestPage(scene), limit: '200 ms' },
    ];
    return rows.map(({ ms, ...row }) => ({ ...row, value: inMs(ms) }));
  });
}

async function addFiles({ dir }: ProjectRecord, count: number): Promise<void> {
  for (let number = 0; number < count; number++) {
    const folder = join(dir, 'src/lib', String(number % 40));
    await mkdir(folder, { recursive: true });
    await writeFile(join(folder, `${number}.ts`), `export const value${number} = ${number};\n`.repeat(60));
  }
}

function storeChat({ dir }: ProjectRecord, count: number) {
  const messages = Array.from({ length: count }, (_, number) =>
    newMessage(number % 2 ? 'assistant' : 'user', `Message ${number} about the list of tools. `.repeat(8)),
  );
  const history = messages.slice(-500).map(({ role, text }) => ({ role, content: text }));
  return new ConversationStore().change(dir, () => ({ ...emptyConversation(), messages, history }));
}

async function sendToRequest({ page, cloud, project }: Scene): Promise<number[]> {
  const times: number[] = [];
  for (let turn = 0; turn < 10; turn++) {
    await cloud.reset();
    await cloud.model({ answers: [{ text: 'Done.' }] });
    const sentAt = await page.evaluate(async (id) => {
      const now = Date.now();
      await velmora.chatSend(id, 'Make the list longer');
      return now;
    }, project.id);
    const [request] = await cloud.requests('/api/llm/v1/chat/completions');
    times.push(Date.parse(request?.at ?? '') - sentAt);
  }
  return times;
}

/** Counted from the call that lets the cloud send a piece, so that call's own way is in it. */
async function pieceToPage({ page, cloud, project }: Scene): Promise<number> {
  const names = Array.from({ length: 60 }, (_, number) => `piece-${number}`);
  await cloud.model({ answers: [{ text: names.flatMap((hold) => [{ hold }, `${hold} `]) }] });
  await page.evaluate(() => {
    Object.assign(window, { arrivals: [] });
    velmora.onSessionEvent(({ event }) => event.type === 'text' && arrivals.push(Date.now()));
  });
  const sent = bridgeOf(page).chatSend(project.id, 'Tell me more');
  const releases: number[] = [];
  for (const name of names) {
    const count = releases.push(Date.now());
    await cloud.release(name);
    await page.waitForFunction((wanted) => arrivals.length >= wanted, count, { polling: 20 });
  }
  await sent;
  const arrived = await page.evaluate(() => arrivals);
  return percentile(
    releases.map((at, number) => (arrived[number] ?? Number.NaN) - at),
    0.5,
  );
}

async function stopToReply({ page, cloud, project }: Scene): Promise<number> {
  await cloud.model({ answers: [{ text: ['Thinking', { hold: 'never' }] }] });
  return page.evaluate(async (id) => {
    const sent = velmora.chatSend(id, 'Think it over');
    await new Promise((resolve) =>
      velmora.onSessionEvent(({ event }) => event.type === 'text' && resolve(event)),
    );
    const start = performance.now();
    await Promise.all([velmora.chatAbort(id), sent]);
    return performance.now() - start;
  }, project.id);
}

async function newestPage({ page, project }: Scene): Promise<number> {
  await storeChat(project, 10_000);
  return page.evaluate(async (id) => {
    const start = performance.now();
    const { total } = await velmora.chatPage(id);
    if (total !== 10_000) throw new Error(`The chat has ${total} messages`);
    return performance.now() - start;
  }, project.id);
}
