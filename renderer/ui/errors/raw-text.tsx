import './raw-text.css';
import { basicMessages } from '../../messages/basic/basic-messages.ts';
import { Fold } from '../controls/fold.tsx';
import { useT } from '../language/locale.ts';

/** What a program or a service has said itself, to be unfolded and copied. */
export function RawText({ summary, children }: { summary?: string; children: string }) {
  const t = useT(basicMessages);
  return (
    <Fold className="error-raw" summary={summary ?? t('perr.tech')}>
      <code>{children}</code>
    </Fold>
  );
}
