import './start-page.css';
import { publishMessages } from '../../shared/messages/publish/publish-messages.ts';
import { useT } from '../common/language/locale.ts';
import { NewProjectDialog } from './new-project-dialog.tsx';
import type { OnCreated } from './progress/use-creation.ts';

/** Stands in for chat and preview until there is a product. */
export function StartPage({ onCreated }: { onCreated: OnCreated }) {
  const t = useT(publishMessages);
  return (
    <div className="start-page">
      <div>
        <header className="start-hero">
          <h1>
            {t('start.hero.h1')}
            <em>{t('start.hero.h1em')}</em>
          </h1>
          <p>{t('start.hero.intro')}</p>
        </header>
        <NewProjectDialog inline showExamples onCreated={onCreated} />
      </div>
    </div>
  );
}
