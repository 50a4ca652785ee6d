import { startProgram } from '../../../common/processes/run-program.ts';
import { within } from '../../../common/waiting/within.ts';
import { type Announced, readAnnouncement } from './dev-output.ts';

const GRACE_MS = 800;
const KILLED_MS = 3000;

export interface DevCommand {
  pnpmBin: string;
  env: NodeJS.ProcessEnv;
  folder: string;
  script: string;
  port: number;
  /** Whether the script takes `--port`; all are told by `PORT`. */
  portFlag: boolean;
  args?: string[];
  /** Stands before each line, to tell several servers apart. */
  tag?: string;
  log(line: string): void;
  /** Ready for the first time, or at another port than before. */
  onReady?(port: number): void;
  /** Ended by itself or by `end`; without a code when it was killed or never started. */
  onExit?(code: number | null): void;
}

export interface DevProcess {
  readonly pid: number | undefined;
  /** False when it ended before it was ready. */
  readonly ready: Promise<boolean>;
  actualPort(): number;
  /** Ends it with all it has started. */
  end(): Promise<void>;
}

/** Starts one development server of a project. */
export function spawnDev(command: DevCommand): DevProcess {
  const { port, script, portFlag, args = [], tag = '', log } = command;
  const ready = Promise.withResolvers<boolean>();
  let known: Announced = { port, ready: false };

  const onLine = (line: string) => {
    if (!line.trim()) return;
    log(tag ? `${tag} ${line}` : line);
    const before = known;
    known = readAnnouncement(before, line);
    if (known.port !== before.port) log(`[preview]${tag} 端口改为 ${known.port}`);
    if (!known.ready || (before.ready && known.port === before.port)) return;
    ready.resolve(true);
    command.onReady?.(known.port);
  };
  const program = startProgram(
    command.pnpmBin,
    ['run', script, ...(portFlag ? ['--port', String(port)] : []), ...args],
    {
      cwd: command.folder,
      // Next.js forgets for a moment that it set NODE_ENV itself, and then writes wrong paths into tsconfig.json.
      env: {
        ...command.env,
        NODE_ENV: 'development',
        PORT: String(port),
        BROWSER: 'none',
        FORCE_COLOR: '0',
        // With it, an app's bundler no longer watches its files and goes on serving the old ones.
        CI: undefined,
      },
      onLine,
      graceMs: GRACE_MS,
    },
  );
  const exited = program.done
    .then(
      ({ code }) => code,
      (error: Error) => {
        log(`[preview]${tag} ${error.message}`);
        return null;
      },
    )
    .then((code) => {
      log(`[preview]${tag} dev server exited with code ${code}`);
      ready.resolve(false);
      command.onExit?.(code);
    });

  return {
    pid: program.pid,
    ready: ready.promise,
    actualPort: () => known.port,
    async end() {
      program.stop().catch(() => {}); // `exited` tells of a program that never started
      await within(GRACE_MS + KILLED_MS, exited);
    },
  };
}
