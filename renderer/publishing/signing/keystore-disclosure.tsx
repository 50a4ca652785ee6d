import type { AndroidSigning } from '../../../shared/records/product-code.ts';
import { LineFold } from '../../ui/lists/line-fold.tsx';
import { KeystorePanel } from './keystore-panel.tsx';
import { useKeystore } from './use-keystore.ts';

interface KeystoreDisclosureProps {
  projectId: string;
  plan: AndroidSigning;
  title: string;
  /** Something is wrong with the key: shown in any case, and open. */
  force?: boolean;
}

/** One of the settings' lines, while there is something to do about the key. */
export function KeystoreDisclosure({ projectId, plan, title, force }: KeystoreDisclosureProps) {
  const keystore = useKeystore(projectId);
  const { summary, done } = keystore;
  if (!summary) return null;
  const isSettled = summary.exists && !(plan === 'reset-upload-key' && summary.cert_pem);
  if (isSettled && !force && !done) return null;
  return (
    <LineFold label={title} open={force}>
      <div className="inside">
        <KeystorePanel keystore={keystore} plan={plan} />
      </div>
    </LineFold>
  );
}
