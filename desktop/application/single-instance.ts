import { createHash } from 'node:crypto';
import { mkdirSync, rmdirSync, rmSync, statSync } from 'node:fs';
import { createConnection, createServer, type Server, type Socket } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { ownTemporaryFolder } from '../../common/files/own-temporary-folder.ts';
import { realPathOf } from '../../common/files/path-inside.ts';
import { errorCode } from '../../common/files/writing/replace-file.ts';
import { textsOf } from '../../common/formats/json-shape.ts';
import { parseJson } from '../../common/formats/json-text.ts';
import { after, sleep } from '../../common/waiting/sleep.ts';

interface Claim {
  name: string;
  userData: string;
  onSecondStart(args: string[]): void;
}

const takenAnswer = 'taken\n';
/** A running instance that doesn't answer for so long hangs; a second one would only damage its files. */
const patienceMs = 5_000;
const mostArgumentText = 1_000_000;

/**
 * One instance for each user-data folder: the first listens on a socket, all others hand it their arguments.
 * Answers whether we are the first.
 */
export async function claimInstance({ name, userData, onSecondStart }: Claim): Promise<boolean> {
  const address = await socketAddress(name, userData);
  for (;;) {
    const outcome = await handOver(address, process.argv.slice(2));
    if (outcome === 'taken') return false;
    // The other one was just leaving.
    if (outcome === 'dropped') await sleep(50);
    else if (await becomeFirst(address, onSecondStart)) return true;
  }
}

async function socketAddress(name: string, userData: string): Promise<string> {
  // Reads the same before and after the first start, which makes the folder.
  const path = (await realPathOf(userData)) ?? userData;
  const hash = createHash('sha256').update(path).digest('hex').slice(0, 16);
  const short = name.toLowerCase().replace(/\W+/g, '-');
  if (process.platform === 'win32') return `\\\\.\\pipe\\${short}-${hash}`;
  // A socket's path may have about 100 characters.
  const temporary = tmpdir().length > 60 ? '/tmp' : tmpdir();
  // Arguments may hold sign-in links: nobody else on this computer may listen in our place.
  return join(ownTemporaryFolder(short, temporary), hash);
}

/** `nobody`: no one listens there. `dropped`: somebody did, but left without an answer. */
function handOver(address: string, args: string[]): Promise<'taken' | 'dropped' | 'nobody'> {
  return new Promise((resolve) => {
    const socket = createConnection(address);
    let connected = false;
    let answer = '';
    const giveUp = after(patienceMs, () => {
      console.warn('The application is already running but does not answer.');
      resolve('taken');
      socket.destroy();
    });
    socket.setEncoding('utf8');
    socket.on('connect', () => {
      connected = true;
      socket.write(`${JSON.stringify(args)}\n`);
    });
    socket.on('data', (text) => {
      answer += text;
    });
    socket.on('error', () => {});
    socket.on('close', () => {
      giveUp();
      resolve(answer === takenAnswer ? 'taken' : connected ? 'dropped' : 'nobody');
    });
  });
}

/** Answers false when another process was faster. */
async function becomeFirst(address: string, onSecondStart: Claim['onSecondStart']): Promise<boolean> {
  if (process.platform === 'win32') return listen(address, onSecondStart);
  // Two that start at once may both find a dead socket; only one may put its own in the place.
  const lock = `${address}.lock`;
  if (!takeLock(lock)) {
    await sleep(20);
    return false;
  }
  try {
    if ((await probe(address)) === 'alive') return false;
    rmSync(address, { force: true });
    if (!(await listen(address, onSecondStart))) return false;
    process.once('exit', () => rmSync(address, { force: true }));
    return true;
  } finally {
    rmdirSync(lock);
  }
}

function takeLock(lock: string): boolean {
  try {
    mkdirSync(lock);
    return true;
  } catch (error) {
    if (errorCode(error) !== 'EEXIST') throw error;
  }
  try {
    // Left by a process that was killed within these few milliseconds.
    if (Date.now() - statSync(lock).mtimeMs > patienceMs) rmdirSync(lock);
  } catch {
    // Gone by now.
  }
  return false;
}

function probe(address: string): Promise<'alive' | 'dead'> {
  return new Promise((resolve) => {
    const socket = createConnection(address);
    socket.once('error', () => resolve('dead'));
    socket.once('connect', () => {
      resolve('alive');
      socket.destroy();
    });
  });
}

function listen(address: string, onSecondStart: Claim['onSecondStart']): Promise<boolean> {
  const server: Server = createServer((socket) => receive(socket, onSecondStart));
  return new Promise((resolve, reject) => {
    server.once('error', (error) => (errorCode(error) === 'EADDRINUSE' ? resolve(false) : reject(error)));
    // It also keeps the application running while it has no window.
    server.listen(address, () => resolve(true));
  });
}

function receive(socket: Socket, onSecondStart: Claim['onSecondStart']): void {
  let text = '';
  socket.setEncoding('utf8');
  socket.on('error', () => {});
  socket.on('data', (part) => {
    text += part;
    if (text.length > mostArgumentText) socket.destroy();
    if (!text.endsWith('\n')) return;
    socket.end(takenAnswer);
    onSecondStart(textsOf(parseJson(text)));
  });
}
