import { basicMessages } from '../../messages/basic/basic-messages.ts';
import { ErrorText } from '../../ui/errors/error-text.tsx';
import { friendlyError } from '../../ui/errors/friendly-error.ts';
import { currentT } from '../../ui/language/locale.ts';
import { confirm } from '../../ui/modal/confirm.tsx';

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
