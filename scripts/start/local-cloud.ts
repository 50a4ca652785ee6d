import { type ChildProcess, fork } from 'node:child_process';
import { createServer, type Socket } from 'node:net';
import { join } from 'node:path';
import { withCompileCache } from '../../common/processes/compile-cache.ts';
import { after, sleep } from '../../common/waiting/sleep.ts';
import { secretAddress } from '../../dev/cloud/http/access.ts';
import { listen } from '../../dev/cloud/http/listen.ts';
import type { CloudNews, CloudOrder } from '../../dev/cloud/messages.ts';
import { trustGitHost } from '../../dev/git-host/trust.ts';

export interface LocalCloudOptions {
  stateFolder: string;
  /** The projects' own, so that a site is built without the network. */
  packageStore?: string;
  /** Private, as PEM. It stays the same when the cloud is started again. */
  packSigningKey?: string;
  /** When it is taken, or 0, any free one serves. */
  port: number;
  /** Only when a test asks for them. */
  controls: boolean;
  /** Mail has come; this page shows it. */
  showMail(url: string): void;
}

const program = join(import.meta.dirname, '../../dev/cloud/main.ts');
const patienceMs = 60_000;
const restartPauseMs = 500;

/**
 * Starts the cloud of this computer and answers its address, which is a secret. The cloud is started again when it
 * dies, and ends with this process, however that ends. The port stays ours meanwhile, so nobody else can answer there.
 */
export async function startLocalCloud(options: LocalCloudOptions): Promise<string> {
  const { stateFolder, packageStore, packSigningKey, controls } = options;
  // Before the first wait: the process loads its code while this one is busy with its own.
  const firstProcess = startProcess(stateFolder);
  const door = createServer({ pauseOnConnect: true }).unref();
  const port = await listen(door, options.port).catch(() => listen(door, 0));
  const address = secretAddress(port);

  const start = async (child: ChildProcess): Promise<ChildProcess> => {
    const order = { kind: 'start', address, stateFolder, packageStore, packSigningKey, controls } as const;
    child.on('message', (news: CloudNews) => {
      if (news.kind === 'git-host') trustGitHost(news.certificate, join(stateFolder, 'trusted.pem'));
    });
    await openCloud(child, order, () => options.showMail(`${address}/inbox`));
    child.once('exit', () => {
      console.warn('[cloud] ended unexpectedly and is started again');
      running = restart();
    });
    return child;
  };
  const restart = (): Promise<ChildProcess | undefined> =>
    sleep(restartPauseMs)
      .then(() => start(startProcess(stateFolder)))
      .catch((error: Error) => void console.warn(`[cloud] ${error.message}`));
  const first = start(firstProcess);
  let running = first.catch(() => void door.close());

  door.on('connection', async (socket) => {
    socket.on('error', () => {});
    const tried = running;
    // A cloud that could not come back gets another try whenever it is needed.
    if (!(await tried) && running === tried) running = restart();
    handOver(socket, await running);
  });
  await first;
  console.log(`[cloud] ${controls ? address : `runs on port ${port}`}`);
  return address;
}

function handOver(socket: Socket, child: ChildProcess | undefined): void {
  const order: CloudOrder = { kind: 'connection' };
  if (child) child.send(order, socket, (error) => error && socket.destroy());
  else socket.destroy();
}

function startProcess(stateFolder: string): ChildProcess {
  // The folder is named only so that a list of processes tells whose cloud this is.
  return fork(program, [stateFolder], {
    execArgv: [],
    stdio: ['ignore', 'inherit', 'inherit', 'ipc'],
    env: withCompileCache(),
  });
}

function openCloud(child: ChildProcess, order: CloudOrder, onMail: () => void): Promise<void> {
  return new Promise((resolve, reject) => {
    const fail = (reason: string) => reject(new Error(`The local cloud can't run: ${reason}`));
    const stopWaiting = after(patienceMs, () => {
      fail('it does not answer');
      child.kill('SIGKILL');
    });
    child.on('error', (error) => fail(error.message));
    child.once('close', (code, signal) => fail(`it ended with ${signal ?? `code ${code}`}`));
    child.on('message', (news: CloudNews) => {
      stopWaiting();
      if (news.kind === 'mail') onMail();
      else if (news.kind === 'failed') fail(news.reason);
      else resolve();
    });
    child.send(order);
  });
}
