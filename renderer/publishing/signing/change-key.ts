import { publishMessages } from '../../../shared/messages/publish/publish-messages.ts';
import type { KeystoreForm, KeystoreSummary } from '../../../shared/records/publishing.ts';
import { velmora } from '../../common/bridge.ts';
import { currentT } from '../../common/language/locale.ts';
import { confirm } from '../../common/modal/confirm.tsx';

/** Asked anew each time: a build may have made a key since the screen was drawn. */
const hasKey = async (projectId: string) => (await velmora.publishKeystore(projectId)).exists;

/** Null when the person chooses no file. */
export const uploadKey = async (projectId: string, form: KeystoreForm): Promise<KeystoreSummary | null> =>
  velmora.publishUploadKeystore(projectId, { ...form, replace: await hasKey(projectId) });

/** Google Play refuses what a new key signs, so one that exists goes only when the person says so; else null. */
export async function generateKey(projectId: string): Promise<KeystoreSummary | null> {
  const t = currentT(publishMessages);
  const replace = await hasKey(projectId);
  const question = {
    title: t('pubs.replaceTitle'),
    body: t('pubs.replaceBody'),
    ok: t('pubs.replaceOk'),
    danger: true,
  };
  if (replace && !(await confirm(question))) return null;
  return velmora.publishGenerateKey(projectId, replace);
}
