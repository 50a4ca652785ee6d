import { ErrorText } from '../../../common/errors/error-text.tsx';
import { friendlyError } from '../../../common/errors/friendly-error.ts';
import { currentT } from '../../../common/language/locale.ts';
import { confirm } from '../../../common/modal/confirm.tsx';
import { basicMessages } from '../../../messages/basic/basic-messages.ts';

/** For an action that has no place of its own to say that it failed. */
export async function tellFailure(failure: unknown): Promise<void> {
  const t = currentT(basicMessages);
  const body = (
    <div className="muted">
      <ErrorText text={friendlyError(failure)} />
    </div>
  );
  await confirm({ title: t('perr.title'), body, ok: t('common.ok'), okOnly: true });
}
