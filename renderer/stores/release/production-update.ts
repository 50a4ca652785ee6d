import { publishMessages } from '../../../shared/messages/publish/publish-messages.ts';
import { velmora } from '../../common/bridge.ts';
import { UserError } from '../../common/errors/friendly-error.ts';
import { currentT } from '../../common/language/locale.ts';
import { confirm } from '../../common/modal/confirm.tsx';
import type { AndroidUpdate } from '../../publishing/rules/progress/android-update.ts';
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
