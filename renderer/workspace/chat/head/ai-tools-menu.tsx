import { useRef, useState } from 'react';
import { Button } from '../../../common/controls/button.tsx';
import { Caret } from '../../../common/icons/icon.tsx';
import { useT } from '../../../common/language/locale.ts';
import { MenuItem, Popover } from '../../../common/menus/menu.tsx';
import { patch } from '../../../common/store.ts';
import { goLiveMessages } from '../../../messages/go-live/go-live-messages.ts';
import { application } from '../../state/application.ts';
import { dialogs } from '../../state/dialogs.ts';

export function AiToolsMenu() {
  const t = useT(goLiveMessages);
  const anchor = useRef<HTMLButtonElement>(null);
  const [open, setOpen] = useState(false);
  const openMemory = () => {
    setOpen(false);
    patch(application, { hint: undefined });
    patch(dialogs, { memoryEditor: true });
  };
  return (
    <>
      <Button
        ref={anchor}
        look="ghost"
        size="small"
        icon="sparkles"
        className="head-more"
        title={t('golive.aiTools')}
        aria-label={t('golive.aiTools')}
        aria-haspopup="menu"
        aria-expanded={open}
        onClick={() => setOpen(!open)}
      >
        <Caret open />
      </Button>
      <Popover
        anchor={anchor}
        open={open}
        onClose={() => setOpen(false)}
        role="menu"
        label={t('golive.aiTools')}
      >
        <MenuItem icon="book" onSelect={openMemory}>
          {t('golive.memory')}
        </MenuItem>
      </Popover>
    </>
  );
}
