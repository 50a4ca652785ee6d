import { useState } from 'react';
import { Button, LinkButton } from '../ui/controls/button.tsx';
import { TextField } from '../ui/controls/field.tsx';
import { CoachHint } from '../ui/hints/coach-hint.tsx';
import { useT } from '../ui/language/locale.ts';
import { confirm } from '../ui/modal/confirm.tsx';
import { Modal } from '../ui/modal/modal.tsx';
import { useResizableModal } from '../ui/modal/use-resizable-modal.tsx';
import { Toast } from '../ui/notices/notice.tsx';
import { PermissionSelect } from './acting.tsx';
import { galleryMessages } from './words.ts';

export function Dialogs() {
  const t = useT(galleryMessages);
  const [open, setOpen] = useState(false);
  const [hinting, setHinting] = useState(false);
  return (
    <section>
      <h2>{t('dialogs')}</h2>
      <div className="line">
        <Button onClick={() => setOpen(true)}>{t('openDialog')}</Button>
        <Button onClick={askToTakeDown}>{t('ask')}</Button>
        <Button data-hint="gallery" onClick={() => setHinting(true)}>
          {t('hint')}
        </Button>
      </div>
      <div className="line">
        <Toast action={<LinkButton>{t('undo')}</LinkButton>}>{t('toast')}</Toast>
      </div>
      {open && <ExampleDialog onClose={() => setOpen(false)} />}
      {hinting && <CoachHint target="gallery" text={t('hintText')} onDone={() => setHinting(false)} />}
    </section>
  );

  function askToTakeDown() {
    void confirm({ title: t('takeDown'), body: t('takeDownText'), ok: t('takeItDown'), danger: true });
  }
}

function ExampleDialog({ onClose }: { onClose: () => void }) {
  const t = useT(galleryMessages);
  const resize = useResizableModal('gallery', t('openDialog'));
  return (
    <Modal
      title={t('settings')}
      onClose={onClose}
      resize={resize}
      actions={
        <>
          <Button onClick={onClose}>{t('cancel')}</Button>
          <Button look="primary" onClick={onClose}>
            {t('goLive')}
          </Button>
        </>
      }
    >
      <TextField label={t('address')} defaultValue="kiln-street" help={t('addressHelp')} />
      <PermissionSelect />
    </Modal>
  );
}
