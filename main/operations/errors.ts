import { saysDiskFull } from '../../common/files/writing/disk-full.ts';
import type { MessageParams } from '../../shared/messages/translate.ts';
import { type AppMessageKey, appText } from '../settings/language.ts';

/** An error whose message is written for the user, in their language. The window shows it as it stands. */
export class UserError extends Error {
  readonly forUser: boolean = true;
}

/** Keyed errors that nobody expects: they are reported to the makers. */
const unexpected: ReadonlySet<AppMessageKey> = new Set([
  'archive.incomplete',
  'archive.tooBig',
  'archive.unsupported',
  'err.installFailed',
  'err.invalidRequest',
  'project.scriptFailed',
]);

/** A condition the user can act on, named by the key of its text. */
export class AppError extends UserError {
  readonly code: AppMessageKey;
  readonly expected: boolean;
  constructor(key: AppMessageKey, params?: MessageParams, options?: ErrorOptions) {
    super(appText(key, params), options);
    this.name = 'AppError';
    this.code = key;
    this.expected = !unexpected.has(key);
  }
}

export interface CloudFailure {
  /** The HTTP status of the refusal, 0 when no answer came. */
  status: number;
  message: string;
  code?: string;
  data?: unknown;
}

/** A failed call to the cloud. */
export class CloudError extends Error {
  readonly status: number;
  readonly code?: string;
  readonly data?: unknown;
  readonly forUser: boolean;
  /** From 500 on the cloud speaks of its own faults, unless the text is ours. */
  constructor({ status, message, code, data }: CloudFailure, ownText = false) {
    super(message);
    this.name = 'CloudError';
    this.status = status;
    this.code = code;
    this.data = data;
    this.forUser = ownText || status < 500;
  }
}

/** null for what was deleted in the cloud. */
export const unlessGone = <Answer>(asked: Promise<Answer>): Promise<Answer | null> =>
  asked.catch((error: unknown) => {
    if (error instanceof CloudError && error.status === 404) return null;
    throw error;
  });

export const projectNotFoundError = () => new AppError('err.projectNotFound');
export const invalidRequestError = () => new AppError('err.invalidRequest');

export interface BusyInfo {
  mode?: string;
  startedAt: number;
}

/** Why a product can't take another turn now. */
export function productBusyError(info?: BusyInfo, creating = false, now = Date.now()): AppError {
  if (!info && creating) return new AppError('err.endpointCreating');
  if (!info?.mode) return new AppError('err.productBusyPlain');
  const endpoint = appText(info.mode === 'app' ? 'err.endpointApp' : 'err.endpointWeb');
  return new AppError('err.productBusy', {
    endpoint,
    min: Math.max(1, Math.round((now - info.startedAt) / 60_000)),
  });
}

export const saysForbidden = (message: string): boolean =>
  /permission denied|operation not permitted|read-only file system/i.test(message);

/** The file is there, but another program or its owner keeps it from us. */
export function closedFileError(path: string, cause: unknown): AppError {
  const key = saysForbidden(messageOf(cause)) ? 'err.fileClosed' : 'err.fileInUse';
  return new AppError(key, { path }, { cause });
}

const closedFiles = [
  /\b(?:EACCES|EPERM|EBUSY): [^,]+, (?:rename '.+?' ->|\w+) '(.+?)'(?: -> |$)/,
  // As git says it, the reason behind it in the system's language.
  /(?:failed open -|failed to open|could not open) '(.+?)'(?= is locked|:| for )/,
];

/** Which one the system has refused, as far as a message says so. */
export const closedFileIn = (message: string): string | undefined =>
  closedFiles.map((form) => form.exec(message)?.[1]).find(Boolean);

/** What the system has refused, in words for the person. Any other error stays as it is. */
export function inPlainWords(error: unknown): unknown {
  if (isForUser(error)) return error;
  if (saysDiskFull(error)) return new AppError('err.diskFull');
  const path = closedFileIn(messageOf(error));
  return path ? closedFileError(path, error) : error;
}

/** Another person works on the shared project; `undefined` for any other failure. */
export function sharedLockedError(error: unknown): AppError | undefined {
  if (!(error instanceof CloudError) || error.code !== 'sync_locked') return undefined;
  const lock = (error.data as { lock?: { name?: string; device?: string } } | undefined)?.lock;
  return new AppError('err.sharedLocked', {
    name: lock?.name || appText('err.someone'),
    device: lock?.device || appText('err.otherDevice'),
  });
}

export const isForUser = (error: unknown): boolean =>
  error instanceof Error && 'forUser' in error && error.forUser === true;

export const messageOf = (error: unknown): string => (error instanceof Error ? error.message : String(error));
