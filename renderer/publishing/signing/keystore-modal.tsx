import { publishMessages } from '../../../shared/messages/publish/publish-messages.ts';
import type { AndroidSigning } from '../../../shared/records/product-code.ts';
import { IconButton } from '../../ui/controls/button.tsx';
import { useT } from '../../ui/language/locale.ts';
import { KeystorePanel } from './keystore-panel.tsx';
import { useKeystore } from './use-keystore.ts';

interface KeystoreModalProps {
  projectId: string;
  plan: AndroidSigning;
  onClose(): void;
}

/** A part of the board, shown when a build can't begin without an upload key. */
export function KeystoreModal({ projectId, plan, onClose }: KeystoreModalProps) {
  const t = useT(publishMessages);
  const keystore = useKeystore(projectId);
  const title = t('pubs.modalTitle');
  return (
    <section className="stack signing" aria-label={title}>
      <header className="spread">
        <b>{title}</b>
        <IconButton icon="x" size="small" title={t('pubw.close')} onClick={onClose} />
      </header>
      <p className="muted">{t('pubs.modalIntro')}</p>
      <KeystorePanel keystore={keystore} plan={plan} />
    </section>
  );
}
