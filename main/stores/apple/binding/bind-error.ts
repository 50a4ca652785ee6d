import type { MessageParams } from '../../../../shared/messages/translate.ts';
import { UserError } from '../../../operations/errors.ts';
import { type AppMessageKey, appText } from '../../../settings/language.ts';

export type BindCode =
  | 'page_changed'
  | 'canceled'
  | 'login_timeout'
  | 'not_admin'
  | 'key_limit'
  | 'download_failed'
  | 'bind_failed'
  | 'cert_limit';

export class AscBindError extends UserError {
  readonly code: BindCode;

  constructor(code: BindCode, key: AppMessageKey, params?: MessageParams) {
    super(appText(key, params));
    this.name = 'AscBindError';
    this.code = code;
  }
}

export const pageChanged = (detail: AppMessageKey, params?: MessageParams) =>
  new AscBindError('page_changed', 'asc.pageChanged', { detail: appText(detail, params) });
