// One app's PostgreSQL, in a process of its own since it takes much memory. The cloud hands it the clients that it
// has let in.
import { mkdir, readFile, rename, rm, writeFile } from 'node:fs/promises';
import { Socket } from 'node:net';
import { join } from 'node:path';
import { PGlite } from '@electric-sql/pglite';
import { pathExists } from '../../../common/files/walk-files.ts';
import { isRunning } from '../../../common/processes/is-running.ts';
import { pollUntil } from '../../../common/waiting/poll-until.ts';
import { makeQueue } from '../../../common/waiting/queue.ts';
import { message, readMessage, readyOutsideTransaction, typeOf } from './wire.ts';

const [folder = '', idleMs = ''] = process.argv.slice(2);
const ownerFile = join(folder, 'owner.pid');
/** How long a silent client may keep all others waiting. */
const patienceMs = 30_000;

/** There is one session for all clients: each has it alone until its statement or its transaction is over. */
const inTurn = makeQueue();
const clients = new Set<Socket>();
const opened = open();
const idle = setTimeout(() => process.connected && process.send?.('idle'), Number(idleMs));

process.on('message', (startup: string, socket) => {
  if (socket instanceof Socket) void serve(socket, Buffer.from(startup, 'base64'));
});
for (const event of ['disconnect', 'SIGTERM', 'SIGINT']) process.on(event, close);
if (!process.connected) void close();

async function open(): Promise<PGlite> {
  await mkdir(folder, { recursive: true, mode: 0o700 });
  // The process of a cloud that was killed may still be closing these files.
  const owner = Number(await readFile(ownerFile, 'utf8').catch(() => ''));
  await pollUntil(() => (owner && isRunning(owner) ? undefined : true), { everyMs: 50, timeoutMs: 10_000 });
  await writeFile(ownerFile, String(process.pid));
  const data = join(folder, 'data');
  if (!(await pathExists(data))) {
    // A half-made database would never open again.
    await rm(`${data}.new`, { recursive: true, force: true });
    await (await PGlite.create(`${data}.new`)).close();
    await rename(`${data}.new`, data);
  }
  return PGlite.create(data);
}

function close(): Promise<void> {
  for (const client of clients) client.destroy();
  return inTurn(async () => {
    await (await opened).close();
    await rm(ownerFile, { force: true });
    process.exit(0);
  });
}

async function serve(client: Socket, startup: Buffer): Promise<void> {
  clients.add(client);
  client.setNoDelay(true);
  client.on('error', () => {}).on('timeout', () => client.destroy());
  try {
    await inTurn(() => run(client, startup));
    for (;;) {
      const first = await readMessage(client);
      if (typeOf(first) === 'X') break;
      await inTurn(() => converse(client, first));
    }
  } catch (error) {
    if (!client.destroyed && !client.readableEnded) console.warn(`[cloud] database: ${error}`);
  }
  clients.delete(client);
  client.destroy();
}

async function converse(client: Socket, first: Buffer): Promise<void> {
  try {
    for (let next = first; ; next = await readMessage(client)) {
      if (typeOf(next) === 'X') throw new Error('A client has left in the middle of a transaction');
      client.setTimeout(0);
      const answer = await run(client, next);
      if ('QS'.includes(typeOf(next)) && answer.subarray(-6).equals(readyOutsideTransaction)) return;
      client.setTimeout(patienceMs);
    }
  } catch (error) {
    await (await opened).execProtocolRaw(Buffer.concat([message('S'), message('Q', 'ROLLBACK\0')]));
    throw error;
  }
}

async function run(client: Socket, request: Buffer): Promise<Buffer> {
  idle.refresh();
  const pieces: Buffer[] = [];
  await (await opened).execProtocolRawStream(request, {
    onRawData: (data) => pieces.push(Buffer.from(data)),
  });
  const answer = Buffer.concat(pieces);
  client.write(answer);
  return answer;
}
