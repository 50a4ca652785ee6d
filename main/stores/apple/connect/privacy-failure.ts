import type { PrivacyFailure } from '../../../../shared/bridge/areas/release/app-store.ts';
import { cutText } from '../../../../shared/text/cut-text.ts';
import { noConnection } from '../../../../shared/text/no-connection.ts';
import { messageOf } from '../../../operations/errors.ts';

export class PrivacyFillError extends Error {
  /** Reaching the app's privacy page, or filling it. */
  readonly phase: 'open' | 'fill';

  constructor(phase: 'open' | 'fill', reason: string) {
    super(reason);
    this.phase = phase;
  }
}

const requestSteps = [
  ['publish', /^PATCH \S*PublishState/],
  ['clear', /^DELETE \S*appDataUsages/],
  ['write', /^POST \S*appDataUsages/],
  ['read', /^GET \S*dataUsages/],
] as const;

export function classifyPrivacyFailure(error: unknown): Omit<PrivacyFailure, 'tries'> & { detail: string } {
  const message = messageOf(error);
  const digits = /^(?:GET|POST|PATCH|DELETE) \S+ (\d{3})/.exec(message) ?? /接口返回 (\d{3})/.exec(message);
  const status = digits ? Number(digits[1]) : undefined;
  return { step: stepOf(error), reason: reasonOf(message, status), status, detail: cutText(message, 200) };
}

export const isRetryable = ({ reason }: Pick<PrivacyFailure, 'reason'>) =>
  reason !== 'rejected' && reason !== 'unknown';

function stepOf(error: unknown): PrivacyFailure['step'] {
  if (!(error instanceof PrivacyFillError)) return 'other';
  if (error.phase === 'open') return 'open';
  return requestSteps.find(([, request]) => request.test(error.message))?.[0] ?? 'other';
}

function reasonOf(message: string, status: number | undefined): PrivacyFailure['reason'] {
  if (message === 'timeout' || message === 'reload') return message;
  if (status === undefined) return noConnection.test(message) ? 'network' : 'unknown';
  if (status >= 500 || status === 429 || status === 408) return 'server';
  return status === 401 || status === 403 ? 'session' : 'rejected';
}
