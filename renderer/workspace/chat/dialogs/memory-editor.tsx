import './dialogs.css';
import { useState } from 'react';
import type { ProjectRecord } from '../../../../shared/records/project.ts';
import { goLiveMessages } from '../../../messages/go-live/go-live-messages.ts';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { velmora } from '../../../ui/bridge.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { TextArea } from '../../../ui/controls/field.tsx';
import { SpinnerLine } from '../../../ui/controls/tide.tsx';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { useLoaded } from '../../../ui/hooks/use-loaded.ts';
import { sentences } from '../../../ui/labels/sentences.ts';
import { useT } from '../../../ui/language/locale.ts';
import { confirm } from '../../../ui/modal/confirm.tsx';
import { Modal } from '../../../ui/modal/modal.tsx';
import { ErrorNotice } from '../../../ui/notices/notice.tsx';

const longestMemory = 4000;

interface MemoryEditorProps {
  project: Pick<ProjectRecord, 'id' | 'name'>;
  readOnly: boolean;
  onClose: () => void;
}

/** The rules that the agent keeps in mind for one project. */
export function MemoryEditor({ project, readOnly, onClose }: MemoryEditorProps) {
  const t = useT(workspaceMessages);
  const title = `${useT(goLiveMessages)('golive.memory')} · ${project.name}`;
  const { stored, canEdit, text, edit, dirty, save, wasSaved } = useMemory(project.id, readOnly);
  const excess = readOnly ? 0 : text.length - longestMemory;

  const close = async () => {
    const discards = () => confirm({ title: t('memory.discard'), ok: t('memory.discardOk'), danger: true });
    if (!dirty || (await discards())) onClose();
  };
  const actions = (
    <>
      {wasSaved && !dirty && !readOnly && <small role="status">{t('memory.savedNote')}</small>}
      <Button disabled={save.busy} onClick={close}>
        {t('common.close')}
      </Button>
      {!readOnly && (
        <Button look="primary" busy={save.busy} disabled={!dirty || excess > 0} onClick={() => save.run()}>
          {t(save.busy ? 'memory.saving' : 'memory.save')}
        </Button>
      )}
    </>
  );
  return (
    <Modal
      title={title}
      className="memory-editor"
      closesBeside={false}
      onClose={save.busy ? undefined : close}
      actions={actions}
    >
      <p className="muted">{sentences(t('memory.hint'), readOnly ? t('memory.readOnly') : '')}</p>
      {stored.state === 'loading' ? (
        <SpinnerLine>{t('memory.loading')}</SpinnerLine>
      ) : (
        <TextArea
          autoFocus
          counter
          label={t('memory.content')}
          placeholder={t('memory.empty')}
          error={excess > 0 && t('memory.tooLong', { n: excess })}
          rows={12}
          maxLength={longestMemory}
          value={text}
          disabled={readOnly || save.busy || !canEdit}
          onChange={(event) => edit(event.target.value)}
        />
      )}
      <ErrorNotice error={stored.error || save.error} />
    </Modal>
  );
}

function useMemory(projectId: string, readOnly: boolean) {
  // A turn that has just ended may have noted something.
  const stored = useLoaded(projectId, () => velmora.chatMemory(projectId), readOnly);
  const [edited, setEdited] = useState<{ text: string; over: string }>();
  const [wasSaved, setWasSaved] = useState(false);
  const savedText = stored.value ?? '';
  const edit = (text: string) => {
    const over = edited?.over ?? savedText;
    setEdited(text === over ? undefined : { text, over });
  };
  const save = useAction(async () => {
    if (!edited) return;
    stored.replace(await velmora.chatMemory(projectId, edited.text, edited.over));
    setEdited(undefined);
    setWasSaved(true);
  });
  return {
    stored,
    canEdit: stored.state === 'loaded' && !stored.reloading,
    text: edited?.text ?? savedText,
    edit,
    dirty: edited !== undefined,
    save,
    wasSaved,
  };
}
