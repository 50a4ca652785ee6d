import './new-project-chooser.css';
import { lazy, Suspense, useState } from 'react';
import { publishMessages } from '../../shared/messages/publish/publish-messages.ts';
import type { ImportOrigin } from '../publishing/intake/import-form.ts';
import { Chip } from '../ui/controls/choices.tsx';
import { Icon } from '../ui/icons/icon.tsx';
import { useT } from '../ui/language/locale.ts';
import { Modal } from '../ui/modal/modal.tsx';
import { setHandoff } from './handoff.ts';
import { NewProjectDialog, type NewProjectDialogProps } from './new-project-dialog.tsx';

const PublishWizardModal = lazy(async () => ({
  default: (await import('../publishing/intake/publish-wizard-modal.tsx')).PublishWizardModal,
}));

/** With an origin it leads to the wizard for existing products. */
type Preset = Pick<NewProjectDialogProps, 'initialMode' | 'genre'> & { origin?: ImportOrigin };

const cards = [
  {
    id: 'create',
    icon: 'devices',
    preset: { initialMode: 'web' },
    tags: [
      { key: 'split.tagWeb', preset: { initialMode: 'web' } },
      { key: 'split.tagApp', preset: { initialMode: 'app' } },
    ],
  },
  {
    id: 'game',
    icon: 'game',
    preset: { initialMode: 'game' },
    tags: [
      { key: 'split.tagRunner', preset: { initialMode: 'game', genre: 'runner' } },
      { key: 'split.tagDodge', preset: { initialMode: 'game', genre: 'dodge' } },
      { key: 'split.tagMatch', preset: { initialMode: 'game', genre: 'match' } },
    ],
  },
  {
    id: 'publish',
    icon: 'upload',
    preset: { origin: 'repo' },
    tags: [
      { key: 'split.tagRepo', preset: { origin: 'repo' } },
      { key: 'split.tagFolder', preset: { origin: 'folder' } },
      { key: 'split.tagUrl', preset: { origin: 'url' } },
    ],
  },
] as const;

interface NewProjectChooserProps
  extends Pick<NewProjectDialogProps, 'onCreated' | 'showExamples' | 'inCloud'> {
  loggedIn: boolean;
  onClose: () => void;
}

/** Asks what kind of product it is to be, then opens the dialog for that kind. */
export function NewProjectChooser({ loggedIn, ...dialog }: NewProjectChooserProps) {
  const [preset, setPreset] = useState<Preset>();
  const chooserCards = <ChooserCards onClose={dialog.onClose} onPick={setPreset} />;
  function publishFolder(folder: string): void {
    setHandoff({ publish: folder });
    setPreset({ origin: 'folder' });
  }
  if (!preset) return chooserCards;
  if (!preset.origin) return <NewProjectDialog {...dialog} {...preset} onPublishFolder={publishFolder} />;
  return (
    <Suspense fallback={chooserCards}>
      <PublishWizardModal
        origin={preset.origin}
        loggedIn={loggedIn}
        onCreated={dialog.onCreated}
        onClose={dialog.onClose}
        onBack={() => setPreset(undefined)}
        onMigrate={() => setPreset({ initialMode: 'web' })}
      />
    </Suspense>
  );
}

function ChooserCards({ onClose, onPick }: { onClose?: () => void; onPick: (preset: Preset) => void }) {
  const t = useT(publishMessages);
  return (
    <Modal title={t('split.title')} className="chooser" onClose={onClose}>
      <p className="muted">{t('split.sub')}</p>
      <ul>
        {cards.map(({ id, icon, preset: plain, tags }) => (
          <li key={id}>
            <Icon name={icon} size={22} />
            <button type="button" onClick={() => onPick(plain)}>
              <b>{t(`split.${id}Title`)}</b>
              <small>{t(`split.${id}Desc`)}</small>
            </button>
            <Icon name="arrow" />
            <div>
              {tags.map(({ key, preset }) => (
                <Chip key={key} onClick={() => onPick(preset)}>
                  {t(key)}
                </Chip>
              ))}
            </div>
          </li>
        ))}
      </ul>
    </Modal>
  );
}
