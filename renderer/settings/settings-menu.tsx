import { useRef, useState } from 'react';
import { workspaceMessages } from '../messages/workspace/workspace-messages.ts';
import { Button } from '../ui/controls/button.tsx';
import { useT } from '../ui/language/locale.ts';
import { Popover } from '../ui/menus/menu.tsx';
import { type SettingsEntries, SettingsMenuList } from './settings-menu-list.tsx';

/** The way to the settings while the sidebar is out of sight. */
export function SettingsMenu(entries: SettingsEntries) {
  const title = useT(workspaceMessages)('settings.title');
  const button = useRef<HTMLButtonElement>(null);
  const [open, setOpen] = useState(false);
  const close = () => setOpen(false);
  return (
    <>
      <Button
        ref={button}
        look="ghost"
        size="small"
        icon="settings"
        title={title}
        aria-label={title}
        aria-haspopup="dialog"
        aria-expanded={open}
        onClick={() => setOpen(!open)}
      >
        <span className="tb-label">{title}</span>
      </Button>
      <Popover anchor={button} open={open} onClose={close} label={title} width={320}>
        <SettingsMenuList {...entries} label={title} onClose={close} />
      </Popover>
    </>
  );
}
