import './intake.css';
import { useEffect, useState } from 'react';
import { publishMessages } from '../../../shared/messages/publish/publish-messages.ts';
import type { PublishPlatform } from '../../../shared/records/product-code.ts';
import { stepsAt } from '../../../shared/release/steps.ts';
import { Check } from '../../ui/controls/field.tsx';
import { useT } from '../../ui/language/locale.ts';
import { Steps } from '../../ui/lists/steps.tsx';
import { ErrorNotice } from '../../ui/notices/notice.tsx';
import { StopButton } from '../../ui/stopping/stop-button.tsx';
import type { ImportOrigin } from './import-form.ts';
import { publishTargetOrder, toggleTarget } from './import-targets.ts';
import { ImportResultCard } from './result/import-result-card.tsx';
import { ImportSourceCard } from './source/import-source-card.tsx';
import { usePublishWizard, type WizardOptions } from './use-publish-wizard.ts';
import { WizardButton } from './wizard-button.tsx';

export type ImportPhase = 'source' | 'checking' | 'result';

export interface PublishImportWizardProps extends Pick<WizardOptions, 'onCreated'> {
  loggedIn: boolean;
  onMigrate(): void;
  onPhase(phase: ImportPhase): void;
}

/** The wizard as the start page's sheet: one side to say where the product is, one with what was found. */
export function PublishImportWizard({ loggedIn, onCreated, onMigrate, onPhase }: PublishImportWizardProps) {
  const t = useT(publishMessages);
  const [preferred, setPreferred] = useState<PublishPlatform[]>([...publishTargetOrder]);
  const wizard = usePublishWizard({ onCreated, preferred });
  const found = wizard.step > 1 ? wizard.candidate : undefined;
  const phase = wizard.preparing ? 'checking' : found ? 'result' : 'source';
  useEffect(() => onPhase(phase), [phase, onPhase]);

  if (wizard.preparing) return <ImportChecking origin={wizard.form.origin} onStop={wizard.stopPreparing} />;
  if (found) return <ImportResultCard wizard={wizard} candidate={found} loggedIn={loggedIn} />;

  function migrate(): void {
    wizard.discard();
    onMigrate();
  }
  function prefer(target: PublishPlatform): void {
    const toggled = toggleTarget(preferred, target);
    if (toggled.length > 0) setPreferred(toggled);
  }
  return (
    <section className="import-sheet">
      <ImportSourceCard wizard={wizard} onMigrate={migrate} />
      <ErrorNotice error={wizard.err} />
      <footer>
        <fieldset aria-label={t('start.pub.to')}>
          <span className="muted">{t('start.pub.to')}</span>
          {publishTargetOrder.map((target) => (
            <Check key={target} checked={preferred.includes(target)} onChange={() => prefer(target)}>
              {t(`pubb.row.${target}`)}
            </Check>
          ))}
        </fieldset>
        <small>{t('start.pub.toHint')}</small>
        <WizardButton wizard={wizard} />
      </footer>
    </section>
  );
}

function ImportChecking({ origin, onStop }: { origin: ImportOrigin; onStop: () => void }) {
  const t = useT(publishMessages);
  const rows = [`fetch.${origin}`, 'detect', 'where', 'list'] as const;
  return (
    <section className="import-sheet" role="status">
      <Steps steps={stepsAt(rows, 0).map(({ key, state }) => ({ label: t(`start.pub.${key}`), state }))} />
      <footer>
        <StopButton onStop={onStop} />
      </footer>
    </section>
  );
}
