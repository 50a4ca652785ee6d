import type { ReactNode } from 'react';
import { LinkButton } from '../../../common/controls/button.tsx';
import { Fold } from '../../../common/controls/fold.tsx';
import { useT } from '../../../common/language/locale.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { useWizard } from '../wizard-context.ts';

/** What few people need, and for an account of one's own the way into its console. */
export function ReleaseMore({ children }: { children?: ReactNode }) {
  const t = useT(releaseMessages);
  const { draft, readOnly, openPlayConsoleAt } = useWizard();
  const hasConsole = draft.credential === 'own' && !readOnly;
  if (!children && !hasConsole) return null;
  return (
    <Fold className="release-more" summary={t('release.more')}>
      <div className="group release-more-body">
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
