import './start-page.css';
import { lazy, Suspense, useState } from 'react';
import { publishMessages } from '../../shared/messages/publish/publish-messages.ts';
import type { ImportPhase, PublishImportWizardProps } from '../publishing/intake/publish-import-wizard.tsx';
import { useStored } from '../ui/hooks/stored.ts';
import { Icon } from '../ui/icons/icon.tsx';
import { useT } from '../ui/language/locale.ts';
import { NewProjectDialog, type NewProjectDialogProps } from './new-project-dialog.tsx';

const PublishImportWizard = lazy(async () => ({
  default: (await import('../publishing/intake/publish-import-wizard.tsx')).PublishImportWizard,
}));

const startModeKey = 'tova-start-mode';

const roads = [
  { road: 'create', icon: 'sparkles' },
  { road: 'publish', icon: 'upload' },
] as const;

type StartPageProps = Pick<NewProjectDialogProps, 'onCreated' | 'inCloud'> &
  Pick<PublishImportWizardProps, 'loggedIn' | 'onMigrate'>;

/** Stands in for chat and preview until there is a product. */
export function StartPage({ onCreated, inCloud, ...wizard }: StartPageProps) {
  const t = useT(publishMessages);
  const [stored, setMode] = useStored(startModeKey);
  const mode = stored === 'publish' ? 'publish' : 'create';
  const [phase, setPhase] = useState<ImportPhase>('source');
  const hero = mode === 'publish' && phase !== 'source' ? (`start.pub.${phase}` as const) : 'start.hero';
  return (
    <div className="start-page">
      <div>
        <header className="start-hero">
          <h1>
            {t(`${hero}.h1`)}
            <em>{t(`${hero}.h1em`)}</em>
          </h1>
          <p>{t(`${hero}.intro`)}</p>
        </header>
        <div className="roads" role="radiogroup" aria-label={t('start.pick')}>
          {roads.map(({ road, icon }) => (
            // biome-ignore lint/a11y/useSemanticElements: two lines and a sign, moved through like all groups of choices
            <button
              key={road}
              type="button"
              role="radio"
              aria-checked={road === mode}
              tabIndex={road === mode ? 0 : -1}
              onClick={() => setMode(road)}
            >
              <Icon name={icon} />
              <b>{t(`start.${road}.title`)}</b>
              <small>{t(`start.${road}.sub`)}</small>
            </button>
          ))}
        </div>
        {mode === 'create' ? (
          <NewProjectDialog inline showExamples onCreated={onCreated} inCloud={inCloud} />
        ) : (
          <div className="start-inline">
            <Suspense>
              <PublishImportWizard {...wizard} onCreated={onCreated} onPhase={setPhase} />
              {phase === 'source' && <p className="start-safe">{t('start.publish.safe')}</p>}
            </Suspense>
          </div>
        )}
      </div>
    </div>
  );
}
