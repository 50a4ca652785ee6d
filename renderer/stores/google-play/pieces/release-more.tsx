import type { ReactNode } from 'react';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { LinkButton } from '../../../ui/controls/button.tsx';
import { Fold } from '../../../ui/controls/fold.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { useWizard } from '../wizard-context.ts';

/** What few people need, and for an account of one's own the way into its console. */
export function ReleaseMore({ children }: { children?: ReactNode }) {
  const t = useT(releaseMessages);
  const { draft, readOnly, openPlayConsoleAt } = useWizard();
  const hasConsole = draft.credential === 'own' && !readOnly;
  if (!children && !hasConsole) return null;
  return (
    <Fold className="release-more" summary={t('release.more')}>
      <div className="stack release-more-body">
        {children}
        {hasConsole && (
          <p>
            <LinkButton onClick={() => openPlayConsoleAt()}>{t('release.openConsole')}</LinkButton>
          </p>
        )}
      </div>
    </Fold>
  );
}
