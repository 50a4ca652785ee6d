import { type ChildProcess, fork } from 'node:child_process';
import { once } from 'node:events';
import { createServer, type Socket } from 'node:net';
import { join } from 'node:path';
import { listenAgain } from '../http/listen.ts';
import { systemEnvironment } from '../websites/environment.ts';
import { admitClient } from './admit-client.ts';
import { fatal } from './wire.ts';

export interface DatabaseDoorOptions {
  folder: string;
  password(): string;
  idleMs(): number;
  /** Asked for each client that knows the password; false while the database is put away. */
  use(): boolean;
}

/** The port of one database. Its process starts with the first client and stops when idle. */
export class DatabaseDoor {
  readonly #options: DatabaseDoorOptions;
  readonly #server = createServer((socket) => void this.#welcome(socket).catch(() => socket.destroy()));
  #running: ChildProcess | undefined;
  #ended: Promise<unknown> = Promise.resolve();

  constructor(options: DatabaseDoorOptions) {
    this.#options = options;
  }

  open(lastPort?: number): Promise<number> {
    return listenAgain(this.#server, lastPort);
  }

  async close(): Promise<void> {
    this.#server.close();
    this.#stop();
    await this.#ended;
  }

  async #welcome(socket: Socket): Promise<void> {
    socket.on('error', () => {}).setTimeout(10_000, () => socket.destroy());
    const startup = await admitClient(socket, this.#options.password());
    if (!startup) return;
    if (!this.#server.listening || !this.#options.use()) {
      return void socket.end(fatal('57P03', 'the database is archived: restore it first'));
    }
    socket.setTimeout(0);
    this.#running ??= this.#start();
    this.#running.send(startup.toString('base64'), socket, (error) => error && socket.destroy());
  }

  #start(): ChildProcess {
    const { folder, idleMs } = this.#options;
    const child = fork(join(import.meta.dirname, 'database-program.ts'), [folder, String(idleMs())], {
      execArgv: [],
      env: systemEnvironment(),
      stdio: ['ignore', 'ignore', 'inherit', 'ipc'],
    });
    for (const event of ['message', 'exit', 'error'])
      child.on(event, () => child === this.#running && this.#stop());
    this.#ended = Promise.allSettled([this.#ended, once(child, 'exit')]);
    return child;
  }

  #stop(): void {
    if (this.#running?.connected) this.#running.disconnect();
    this.#running = undefined;
  }
}
