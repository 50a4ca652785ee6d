import { publishMessages } from '../../shared/messages/publish/publish-messages.ts';
import { type MessageKey, type MessageParams, makeTranslator } from '../../shared/messages/translate.ts';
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

/** For what changes a project's files or puts them online: never under the agent's hands. */
export function refuseWhileBusy(turns: { isBusy(projectId: string): boolean }, projectId: string): void {
  if (turns.isBusy(projectId)) throw new PublishError('pubw.err.busy');
}
