import { releaseMessages } from '../../messages/release/release-messages.ts';
import { useT } from '../language/locale.ts';
import { Notice } from './notice.tsx';

/** The agent's last turn ended in an error. */
export function UnverifiedNotice({ kind = 'publish' }: { kind?: 'publish' | 'build' }) {
  const t = useT(releaseMessages);
  return (
    <Notice tone="attention" icon="alert" live>
      {t(`${kind}.unverified`)}
    </Notice>
  );
}
