import './menu.css';
import {
  type KeyboardEvent,
  type ReactNode,
  type RefObject,
  useCallback,
  useLayoutEffect,
  useRef,
} from 'react';
import { createPortal } from 'react-dom';
import { classes } from '../controls/classes.ts';
import { Icon } from '../icons/icon.tsx';
import type { IconName } from '../icons/icon-set.ts';
import { EscapeCloser } from '../modal/escape-closer.tsx';
import { focusableSelector, takeFocus } from '../modal/focus-trap.ts';
import { type PopoverWidth, usePopoverPlacement } from './popover-placement.ts';
import { rovingIndex } from './roving.ts';
import { useOutsideMouseDown } from './use-outside-mouse-down.ts';

export interface PopoverProps {
  /** The button that opened it. */
  anchor: RefObject<HTMLElement | null>;
  open: boolean;
  onClose: () => void;
  label: string;
  width?: PopoverWidth;
  role?: 'dialog' | 'menu';
  className?: string;
  children: ReactNode;
}

/** Floats beside its button until a press elsewhere, Escape or the choice of an entry closes it. */
export function Popover({ open, ...rest }: PopoverProps) {
  return open ? <OpenPopover {...rest} /> : null;
}

function OpenPopover({
  anchor,
  onClose,
  label,
  width = 220,
  role = 'dialog',
  className,
  children,
}: Omit<PopoverProps, 'open'>) {
  const box = useRef<HTMLDivElement>(null);
  const placement = usePopoverPlacement(anchor, true, width);
  const closeBeside = useCallback(
    (event: MouseEvent) => {
      if (!anchor.current?.contains(event.target as Node)) onClose();
    },
    [anchor, onClose],
  );
  useOutsideMouseDown(true, box, closeBeside);

  const placed = placement !== undefined;
  useLayoutEffect(() => {
    const popover = box.current;
    if (!placed || !popover) return;
    const first = popover.querySelector<HTMLElement>('[aria-checked="true"]') ?? membersOf(popover)[0];
    const giveBack = takeFocus(popover);
    if (role === 'menu') first?.focus({ preventScroll: true });
    return () => {
      if (popover.contains(document.activeElement)) giveBack();
    };
  }, [placed, role]);

  const press = (event: KeyboardEvent) => {
    const isTab = event.key === 'Tab';
    const hasMenu = role === 'menu' || box.current?.querySelector('[role="menu"]');
    if (!isTab && !hasMenu) return;
    const members = membersOf(box.current);
    const key = isTab ? (event.shiftKey ? 'ArrowUp' : 'ArrowDown') : event.key;
    const at = members.indexOf(document.activeElement as HTMLElement);
    const next = isTab && members.length === 1 ? 0 : rovingIndex(key, at, members.length);
    if (next === undefined) return;
    event.preventDefault();
    members[next]?.focus();
  };

  const closeAfterChoice = ({ target }: { target: EventTarget }) => {
    if (target instanceof Element && target.closest('[role^="menuitem"]')) onClose();
  };

  if (!placement) return null;
  return createPortal(
    // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useAriaPropsSupportedByRole: a menu or a dialog
    <div
      ref={box}
      className={classes('popover', role === 'menu' && 'menu', className)}
      role={role}
      aria-label={label}
      tabIndex={-1}
      style={placement}
      onKeyDown={press}
      onClick={closeAfterChoice}
    >
      {children}
      <EscapeCloser onClose={onClose} />
    </div>,
    document.body,
  );
}

const membersOf = (popover: HTMLElement | null) => [
  ...(popover?.querySelectorAll<HTMLElement>(focusableSelector) ?? []),
];

export interface MenuItemProps {
  icon?: IconName;
  /** One of several choices: whether it is the chosen one. */
  checked?: boolean;
  disabled?: boolean;
  title?: string;
  lang?: string;
  /** A key, a count or a hint at the right edge. */
  end?: ReactNode;
  onSelect: () => void;
  children: ReactNode;
}

export function MenuItem({ icon, checked, end, onSelect, children, ...button }: MenuItemProps) {
  return (
    // biome-ignore lint/a11y/useAriaPropsSupportedByRole: only a choice is checked
    <button
      type="button"
      role={checked === undefined ? 'menuitem' : 'menuitemradio'}
      aria-checked={checked}
      className={checked ? 'on' : undefined}
      onClick={onSelect}
      {...button}
    >
      {checked !== undefined && <span className="tick">{checked && <Icon name="tick" />}</span>}
      {icon && <Icon name={icon} />}
      <span className="says">
        <span>{children}</span>
        {end !== undefined && <small>{end}</small>}
      </span>
    </button>
  );
}
