import { publishMessages } from '../../shared/messages/publish/publish-messages.ts';
import { type MessageKey, type MessageParams, makeTranslator } from '../../shared/messages/translate.ts';
import type { CheckRefusal } from '../../shared/records/publishing/publishing.ts';
import { UserError } from '../operations/errors.ts';
import { currentLocale } from '../settings/language.ts';

export type PublishMessageKey = MessageKey<typeof publishMessages>;

export const publishText = (key: PublishMessageKey, params?: MessageParams): string =>
  makeTranslator(publishMessages, currentLocale())(key, params);

/** A failure of publishing that the user can act on, named by the key of its text. */
export class PublishError extends UserError {
  readonly code: PublishMessageKey;
  readonly expected = true;
  constructor(key: PublishMessageKey, params?: MessageParams) {
    super(publishText(key, params));
    this.name = 'PublishError';
    this.code = key;
  }
}

/** A refusal for what the checkup finds too, under the id `finding`. */
export class CheckError extends UserError {
  readonly finding: string;
  constructor(finding: string, message: string) {
    super(message);
    this.name = 'CheckError';
    this.finding = finding;
  }
}

/** The answer to whoever can offer the remedy. Any other failure goes on. */
export function checkRefusal(error: unknown): CheckRefusal {
  if (!(error instanceof CheckError)) throw error;
  return { code: 'check_failed', message: error.message, finding: error.finding };
}

/** For what changes a project's files or puts them online: never under the agent's hands. */
export function refuseWhileBusy(turns: { isBusy(projectId: string): boolean }, projectId: string): void {
  if (turns.isBusy(projectId)) throw new PublishError('pubw.err.busy');
}
