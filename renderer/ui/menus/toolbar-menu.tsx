import { type ReactNode, useRef, useState } from 'react';
import { Button, type ButtonProps } from '../controls/button.tsx';
import { Popover, type PopoverProps } from './menu.tsx';

export interface ToolbarMenuProps extends Omit<ButtonProps, 'role'>, Pick<PopoverProps, 'role' | 'width'> {
  label: ReactNode;
  title: string;
}

/** A drop-down of the toolbar. It goes by its `aria-label`, where its title tells more. */
export function ToolbarMenu({
  label,
  title,
  'aria-label': name = title,
  role = 'menu',
  width,
  children,
  ...rest
}: ToolbarMenuProps) {
  const button = useRef<HTMLButtonElement>(null);
  const [open, setOpen] = useState(false);
  return (
    <>
      <Button
        ref={button}
        look="ghost"
        size="small"
        title={title}
        aria-label={name}
        aria-haspopup={role}
        aria-expanded={open}
        onClick={() => setOpen(!open)}
        {...rest}
      >
        {label}
      </Button>
      <Popover
        anchor={button}
        open={open}
        onClose={() => setOpen(false)}
        role={role}
        label={name}
        width={width}
        className="preview-menu"
      >
        {children}
      </Popover>
    </>
  );
}
