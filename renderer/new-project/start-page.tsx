import './start-page.css';
import { publishMessages } from '../../shared/messages/publish/publish-messages.ts';
import { useT } from '../common/language/locale.ts';
import { NewProjectDialog, type NewProjectDialogProps } from './new-project-dialog.tsx';

/** Stands in for chat and preview until there is a product. */
export function StartPage(dialog: Pick<NewProjectDialogProps, 'onCreated' | 'inCloud'>) {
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
        <NewProjectDialog inline showExamples {...dialog} />
      </div>
    </div>
  );
}
