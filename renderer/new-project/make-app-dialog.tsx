import './new-project-dialog.css';
import { useState } from 'react';
import type { ProjectRecord, SiteStrategy } from '../../shared/records/project.ts';
import { workspaceMessages } from '../messages/workspace/workspace-messages.ts';
import { velmora } from '../ui/bridge.ts';
import { TextField } from '../ui/controls/field.tsx';
import { useT } from '../ui/language/locale.ts';
import { Modal } from '../ui/modal/modal.tsx';
import { NameRow } from './form/name-row.tsx';
import { makeAppStrategies, StrategyPicker, sampleSiteUrl } from './form/strategy-picker.tsx';
import { CreateFailure } from './progress/create-log.tsx';
import { CreateProgress } from './progress/create-progress.tsx';
import { type OnCreated, useCreation } from './progress/use-creation.ts';

export interface MakeAppDialogProps {
  web: ProjectRecord;
  /** The website has an address that an app could load. */
  published: boolean;
  onClose: () => void;
  onCreated: OnCreated;
}

/** Gives a website its app: wrapped, or written anew. A game can only be wrapped. */
export function MakeAppDialog({ web, published, onClose, onCreated }: MakeAppDialogProps) {
  const t = useT(workspaceMessages);
  const isGame = web.mode === 'game';
  const [name, setName] = useState(web.name);
  const [strategy, setStrategy] = useState<SiteStrategy>(published || isGame ? 'shell' : 'native');
  const [siteUrl, setSiteUrl] = useState('');
  const { create, stop, running, progress, error } = useCreation(onCreated);
  const needsUrl = strategy === 'shell' && !published;
  const canCreate = !needsUrl || siteUrl.trim() !== '';

  const makeApp = () =>
    create(() => ({
      title: name.trim(),
      mode: 'app',
      firstPrompt: t(isGame ? 'firstPrompt.gameShell' : `firstPrompt.${strategy}`),
      make: () =>
        velmora.createProjectFromWeb(name.trim(), web.id, strategy, needsUrl ? siteUrl.trim() : undefined),
    }));

  return (
    <Modal
      title={t('makeApp.title', { name: web.name })}
      className="creation-dialog hanging"
      onClose={running ? undefined : onClose}
    >
      <div className="project-form" hidden={Boolean(running)}>
        <p className="muted">{t(isGame ? 'makeApp.explainGame' : 'makeApp.explain')}</p>
        <StrategyPicker
          strategies={isGame ? ['shell'] : makeAppStrategies}
          strategy={strategy}
          setStrategy={setStrategy}
        />
        {!published && !needsUrl && <small>{t('makeApp.nativeLocal')}</small>}
        {needsUrl && (
          <TextField
            label={t('makeApp.siteUrlLabel')}
            help={t('makeApp.needPublishOrUrl')}
            placeholder={sampleSiteUrl}
            spellCheck={false}
            value={siteUrl}
            onChange={({ target }) => setSiteUrl(target.value)}
          />
        )}
        <NameRow
          placeholder={t('newProject.namePlaceholderApp')}
          labelled
          name={name}
          onName={setName}
          action={t('makeApp.create')}
          ready={canCreate}
          onCreate={makeApp}
        />
        <small>
          {!canCreate && `${t('makeApp.shellNeedsUrl')} `}
          {t('makeApp.note')}
        </small>
        <CreateFailure error={error} progress={progress} />
      </div>
      {running && <CreateProgress creation={running} progress={progress} onStop={stop} />}
    </Modal>
  );
}
