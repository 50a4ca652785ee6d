import { publishMessages } from '../../shared/messages/publish/publish-messages.ts';
import { Hull } from '../common/boat/hull.tsx';
import { useT } from '../common/language/locale.ts';
import { ExpiredBanner } from './expired-banner.tsx';

/** The ground before the first product: a boat that waits on the horizon. */
export function EmptyStart() {
  const t = useT(publishMessages);
  return (
    <main>
      <section className="empty-start">
        <Hull frames={1} planks={1} paint={1} sail={1} afloat />
        <hr />
        <h1>
          {t('start.hero.h1')}
          <em>{t('start.hero.h1em')}</em>
        </h1>
      </section>
      <ExpiredBanner />
    </main>
  );
}
