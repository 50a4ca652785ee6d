import { type ReactNode, useRef, useState } from 'react';
import { Button, type ButtonProps } from '../controls/button.tsx';
import { Popover } from './menu.tsx';

export interface ToolbarMenuProps extends Pick<ButtonProps, 'className'> {
  label: ReactNode;
  title: string;
  /** The coach hint that points at it. */
  hint?: string;
  width: number;
  /** Drawn only while the menu is open. */
  children: ReactNode;
}

/** A drop-down of the toolbar; choosing anything in it closes it. */
export function ToolbarMenu({ label, title, hint, width, className, children }: ToolbarMenuProps) {
  const button = useRef<HTMLButtonElement>(null);
  const [open, setOpen] = useState(false);
  const closeAfterChoice = ({ target }: { target: EventTarget }) => {
    if (target instanceof Element && target.closest('.menu > button')) setOpen(false);
  };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: hears its menu's buttons
    <span className="preview-more" onClick={closeAfterChoice}>
      <Button
        ref={button}
        look="ghost"
        size="small"
        className={className}
        title={title}
        aria-label={title}
        aria-haspopup="menu"
        aria-expanded={open}
        data-hint={hint}
        onClick={() => setOpen(!open)}
      >
        {label}
      </Button>
      <Popover
        anchor={button}
        open={open}
        onClose={() => setOpen(false)}
        role="menu"
        label={title}
        width={width}
        className="preview-menu"
      >
        {children}
      </Popover>
    </span>
  );
}
