import './new-project-chooser.css';
import { useState } from 'react';
import { publishMessages } from '../../shared/messages/publish/publish-messages.ts';
import { Chip } from '../common/controls/choices.tsx';
import { Icon } from '../common/icons/icon.tsx';
import { useT } from '../common/language/locale.ts';
import { Modal } from '../common/modal/modal.tsx';
import { NewProjectDialog, type NewProjectDialogProps } from './new-project-dialog.tsx';

type Preset = Pick<NewProjectDialogProps, 'initialMode' | 'genre'>;

const cards = [
  {
    id: 'create',
    icon: 'devices',
    initialMode: 'web',
    tags: [
      { key: 'split.tagWeb', preset: { initialMode: 'web' } },
      { key: 'split.tagApp', preset: { initialMode: 'app' } },
    ],
  },
  {
    id: 'game',
    icon: 'game',
    initialMode: 'game',
    tags: [
      { key: 'split.tagRunner', preset: { initialMode: 'game', genre: 'runner' } },
      { key: 'split.tagDodge', preset: { initialMode: 'game', genre: 'dodge' } },
      { key: 'split.tagMatch', preset: { initialMode: 'game', genre: 'match' } },
    ],
  },
] as const;

/** Asks what kind of product it is to be, then opens the dialog for that kind. */
export function NewProjectChooser(
  dialog: Pick<NewProjectDialogProps, 'onCreated' | 'onClose' | 'showExamples' | 'inCloud'>,
) {
  const [preset, setPreset] = useState<Preset>();
  if (preset) return <NewProjectDialog {...dialog} {...preset} />;
  return <ChooserCards onClose={dialog.onClose} onPick={setPreset} />;
}

function ChooserCards({ onClose, onPick }: { onClose?: () => void; onPick: (preset: Preset) => void }) {
  const t = useT(publishMessages);
  return (
    <Modal title={t('split.title')} className="chooser" onClose={onClose}>
      <p className="muted">{t('split.sub')}</p>
      <ul>
        {cards.map(({ id, icon, initialMode, tags }) => (
          <li key={id}>
            <Icon name={icon} size={22} />
            <button type="button" onClick={() => onPick({ initialMode })}>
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
