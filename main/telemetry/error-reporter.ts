import { platformName } from '../../common/platform.ts';
import { fieldOf } from '../../shared/as-object.ts';
import type { RendererErrorReport } from '../../shared/bridge/areas/app.ts';
import { cutText } from '../../shared/text/cut-text.ts';
import { withoutSecrets } from '../agent/secrets/capture-secrets.ts';

export type ErrorSource = 'desktop-main' | 'desktop-renderer';
type Context = Record<string, unknown>;

export interface TelemetryErrorReport {
  source: ErrorSource;
  message: string;
  stack?: string;
  app_version: string;
  platform: string;
  context: Context;
}

export interface ErrorReporterOptions {
  version: string;
  /** An installed application, not a development build. */
  packaged: boolean;
  /** The version of the desktop shell, which may only be known later. */
  shellVersion(): string;
  /** Never fails. */
  send(report: TelemetryErrorReport): Promise<unknown>;
  now?: () => number;
}

const quietMs = 10 * 60_000;
const rememberedKeys = 200;

/** Tells the makers about failures that nobody expected, each once in ten minutes. */
export class ErrorReporter {
  readonly #options: ErrorReporterOptions;
  readonly #now: () => number;
  readonly #recent = new Map<string, number>();

  constructor(options: ErrorReporterOptions) {
    this.#options = options;
    this.#now = options.now ?? Date.now;
  }

  /** From now on a failure that nobody caught is reported and no longer ends the process. */
  install(): void {
    // Whoever read the output may have gone: telling that as a failure would print, and fail, without end.
    for (const output of [process.stdout, process.stderr]) output.on('error', () => {});
    process.on('uncaughtException', (error) => {
      console.error('[uncaught]', error);
      this.report('desktop-main', error, { kind: 'uncaughtException' });
    });
    process.on('unhandledRejection', (reason) => {
      console.error('[unhandled]', reason);
      this.report('desktop-main', reason, { kind: 'unhandledRejection' });
    });
  }

  /** Not what the cloud refuses, nor what tells the person what to do. */
  worthReporting(failure: unknown): boolean {
    const status = fieldOf(failure, 'status');
    return !(typeof status === 'number' && status < 500) && fieldOf(failure, 'expected') !== true;
  }

  report(source: ErrorSource, failure: unknown, context: Context = {}): void {
    const told = failure instanceof Error ? { message: failure.message, stack: failure.stack } : undefined;
    this.send(source, { ...(told ?? { message: asText(failure) }), context });
  }

  fromRenderer(report: RendererErrorReport): void {
    this.send('desktop-renderer', report);
  }

  send(source: ErrorSource, report: RendererErrorReport): void {
    const message = String(report.message || 'unknown');
    const key = `${source}|${message.slice(0, 120)}`;
    const now = this.#now();
    const sentAt = this.#recent.get(key);
    if (sentAt !== undefined && now - sentAt < quietMs) return;
    this.#recent.set(key, now);
    const [first = key] = this.#recent.keys();
    if (this.#recent.size > rememberedKeys) this.#recent.delete(first);
    const { version, packaged, shellVersion } = this.#options;
    void this.#options.send({
      source,
      message: cutText(withoutKeys(message), 2_000),
      stack: report.stack && cutText(withoutKeys(report.stack), 8_000),
      app_version: version,
      platform: platformName,
      context: { ...report.context, packaged, shell: shellVersion() },
    });
  }
}

/** A service may quote the key that it refuses. Far more than is sent need not be looked through. */
const withoutKeys = (text: string) => withoutSecrets(cutText(text, 20_000), '[REDACTED]');

function asText(value: unknown): string {
  if (typeof value === 'string') return value;
  try {
    return JSON.stringify(value) ?? '';
  } catch {
    return String(value);
  }
}
