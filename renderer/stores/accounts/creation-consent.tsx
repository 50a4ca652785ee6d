import { useState } from 'react';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { PlayCreationTask } from '../../../shared/records/publishing/release-workflow.ts';
import {
  type StoreLanguage,
  storeLanguageOf,
  storeLanguageOptions,
} from '../../../shared/records/publishing/store-choices.ts';
import { velmora } from '../../common/bridge.ts';
import { Button } from '../../common/controls/button.tsx';
import { Check } from '../../common/controls/field.tsx';
import { useAction } from '../../common/hooks/use-action.ts';
import { useT } from '../../common/language/locale.ts';
import { CustomSelect } from '../../common/menus/select.tsx';
import { releaseMessages } from '../../messages/release/release-messages.ts';
import { OutsideLink } from '../../publishing/pieces/links.tsx';
import { Failure } from '../../publishing/pieces/notices.tsx';
import { outsideAddresses } from '../../publishing/pieces/outside-addresses.ts';

interface ConsentProps {
  project: ProjectRecord;
  task: PlayCreationTask;
  onConfirmed(task: PlayCreationTask): void;
}

const languageOf = ({ defaultLanguage }: ProjectRecord): StoreLanguage =>
  storeLanguageOf[defaultLanguage ?? 'zh'];

/** The two declarations that Google asks for. Key it by what they are about, so that a change unticks them. */
export function CreationConsent({ project, task, onConfirmed }: ConsentProps) {
  const t = useT(releaseMessages);
  const [locale, setLocale] = useState(languageOf(project));
  const [ticked, setTicked] = useState({ policy: false, export: false });
  const agreed = ticked.policy && ticked.export;
  const { run, busy, error } = useAction(async () => {
    const confirmed = await velmora.confirmPlayCreation(project.id, {
      version: 'play-create-v1',
      targetTrack: task.track,
      appName: task.appName,
      package: task.package,
      locale,
      appType: 'app',
      pricing: 'free',
      developerPolicy: true,
      exportCompliance: true,
    });
    onConfirmed(confirmed);
  });
  return (
    <div className="pub-stack">
      <dl>
        <dt>{t('creation.language')}</dt>
        <dd>
          <CustomSelect
            ariaLabel={t('creation.language')}
            options={storeLanguageOptions}
            value={locale}
            disabled={busy}
            onChange={setLocale}
          />
        </dd>
      </dl>
      {(['policy', 'export'] as const).map((name) => (
        <Check
          key={name}
          checked={ticked[name]}
          disabled={busy}
          onChange={({ target }) => setTicked({ ...ticked, [name]: target.checked })}
        >
          {t(`creation.${name}`)}
        </Check>
      ))}
      <div className="acts">
        <OutsideLink href={outsideAddresses.playContentPolicy}>{t('creation.policyLink')}</OutsideLink>
        <OutsideLink href={outsideAddresses.playExportCompliance}>{t('creation.exportLink')}</OutsideLink>
      </div>
      <p className="pub-hint">{t('creation.scope')}</p>
      <div className="acts">
        <Button look="primary" busy={busy} disabled={!agreed} onClick={() => run()}>
          {t(busy ? 'creation.confirming' : 'creation.confirm')}
        </Button>
        {!agreed && <small>{t('creation.needBoth')}</small>}
      </div>
      <Failure error={error} />
    </div>
  );
}
