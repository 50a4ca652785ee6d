import { useState } from 'react';
import type { ProjectRecord } from '../../../../shared/records/project.ts';
import type { PlayCreationTask } from '../../../../shared/records/publishing/release-workflow.ts';
import {
  type StoreLanguage,
  storeLanguageOf,
  storeLanguageOptions,
} from '../../../../shared/records/publishing/store-choices.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { velmora } from '../../../ui/bridge.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { Check } from '../../../ui/controls/field.tsx';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { useT } from '../../../ui/language/locale.ts';
import { outsideAddresses } from '../../../ui/links/outside-addresses.ts';
import { OutsideLink } from '../../../ui/links/outside-links.tsx';
import { CustomSelect } from '../../../ui/menus/select.tsx';
import { Failure } from '../../../ui/notices/failure.tsx';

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
    <div className="stack">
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
      <p className="remark">{t('creation.scope')}</p>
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
