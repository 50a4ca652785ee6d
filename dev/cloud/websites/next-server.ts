import { request as httpRequest, type IncomingMessage, type ServerResponse } from 'node:http';
import { pipeline } from 'node:stream/promises';
import { type RunningProgram, startProgram } from '../../../common/processes/run-program.ts';
import { after } from '../../../common/waiting/sleep.ts';
import type { Site } from './site-door.ts';

export interface NextServerOptions {
  folder: string;
  env(): NodeJS.ProcessEnv;
  idleMs(): number;
}

const startPatienceMs = 60_000;

/** A built Next.js site. Its process starts with the first visit and stops when nobody has come for a while. */
export class NextServer implements Site {
  readonly #options: NextServerOptions;
  #running: { program: RunningProgram; port: Promise<number> } | undefined;
  #visits = 0;
  #stayAwake = () => {};

  constructor(options: NextServerOptions) {
    this.#options = options;
  }

  /** Answers its port; throws what it has printed when it doesn't come up. */
  async wake(): Promise<number> {
    this.#running ??= this.#start();
    this.#restSoon();
    return this.#running.port;
  }

  async answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    this.#visits++;
    try {
      await passOn(request, response, await this.wake());
    } finally {
      this.#visits--;
      this.#restSoon();
    }
  }

  async stop(): Promise<void> {
    const running = this.#running;
    this.#running = undefined;
    this.#stayAwake();
    await running?.program.stop();
  }

  #restSoon(): void {
    this.#stayAwake();
    this.#stayAwake = after(this.#options.idleMs(), () => this.#visits === 0 && void this.stop());
  }

  #start() {
    const { folder, env } = this.#options;
    const port = Promise.withResolvers<number>();
    const tether = ['--import', import.meta.resolve('./end-with-parent.ts')];
    const args = [...tether, 'node_modules/next/dist/bin/next', 'start', '-H', '127.0.0.1', '-p', '0'];
    const stopWaiting = after(startPatienceMs, () => void program.stop());
    let told: string | undefined;
    const program = startProgram(process.execPath, args, {
      cwd: folder,
      env: env(),
      keep: 4_000,
      onLine(line) {
        told ??= /http:\/\/127\.0\.0\.1:(\d+)/.exec(line)?.[1];
        if (!told || !/\bready\b/i.test(line)) return;
        stopWaiting();
        port.resolve(Number(told));
      },
    });
    void program.done
      .then(({ output }) => port.reject(new Error(output)), port.reject)
      .finally(() => {
        stopWaiting();
        if (this.#running?.program === program) this.#running = undefined;
      });
    return { program, port: port.promise };
  }
}

function passOn(request: IncomingMessage, response: ServerResponse, port: number): Promise<void> {
  return new Promise((resolve, reject) => {
    const { method, url: path, headers } = request;
    const onward = httpRequest({ host: '127.0.0.1', port, method, path, headers, agent: false }, (answer) => {
      response.writeHead(answer.statusCode ?? 502, answer.headers);
      pipeline(answer, response).then(resolve, reject);
    });
    onward.on('error', reject);
    response.on('close', () => onward.destroy());
    request.pipe(onward);
  });
}
