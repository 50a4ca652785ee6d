import { publishMessages } from '../../../shared/messages/publish/publish-messages.ts';
import type { KeystoreForm, KeystoreSummary } from '../../../shared/records/publishing/publishing.ts';
import { velmora } from '../../ui/bridge.ts';
import { currentT } from '../../ui/language/locale.ts';
import { confirm } from '../../ui/modal/confirm.tsx';

type KeyChange = (replace: boolean) => Promise<KeystoreSummary | null>;

/** Google Play refuses what another key signs, so one that exists goes only when the person says so; else null. */
async function changeKey(projectId: string, change: KeyChange): Promise<KeystoreSummary | null> {
  const t = currentT(publishMessages);
  // asked anew each time: a build may have made a key since the screen was drawn
  const { exists } = await velmora.publishKeystore(projectId);
  const question = {
    title: t('pubs.replaceTitle'),
    body: t('pubs.replaceBody'),
    ok: t('pubs.replaceOk'),
    danger: true,
  };
  return exists && !(await confirm(question)) ? null : change(exists);
}

/** Also null when the person chooses no file. */
export const uploadKey = (projectId: string, form: KeystoreForm) =>
  changeKey(projectId, (replace) => velmora.publishUploadKeystore(projectId, { ...form, replace }));

export const generateKey = (projectId: string) =>
  changeKey(projectId, (replace) => velmora.publishGenerateKey(projectId, replace));
