import { publishMessages } from '../../../shared/messages/publish/publish-messages.ts';
import type { AndroidUpdate } from '../../../shared/release/android-update.ts';
import { velmora } from '../../ui/bridge.ts';
import { UserError } from '../../ui/errors/friendly-error.ts';
import { currentT } from '../../ui/language/locale.ts';
import { confirm } from '../../ui/modal/confirm.tsx';
import { pushListingBeforeSubmit } from './listing-push.ts';

/** Asks first; answers whether the update went to Google Play. */
export async function sendProductionUpdate(
  projectId: string,
  { buildId, version, credential }: AndroidUpdate,
): Promise<boolean> {
  const t = currentT(publishMessages);
  const title = t('focus.h.relUpdateBtn');
  if (!(await confirm({ title, ok: title, body: t('focus.h.andUpdateConfirm', { v: version }) })))
    return false;
  await pushListingBeforeSubmit(projectId);
  const answer = await velmora.submitStart(projectId, buildId, 'production', credential);
  if ('blocked' in answer) throw new UserError(answer.blocked.message);
  return true;
}
