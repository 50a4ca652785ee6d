import './button.css';
import type { ComponentProps } from 'react';
import { Icon } from '../icons/icon.tsx';
import type { IconName } from '../icons/icon-set.ts';
import { classes } from './classes.ts';
import { Working } from './tide.tsx';

export interface ButtonProps extends ComponentProps<'button'> {
  /** One primary button per region; `soft` for the second way on, `ghost` in toolbars. */
  look?: 'primary' | 'soft' | 'plain' | 'ghost' | 'danger';
  size?: 'small' | 'normal' | 'large';
  icon?: IconName;
  /** The work it started is under way: it takes no click but keeps the keyboard, and its mark rocks. */
  busy?: boolean;
}

export function Button({ look = 'plain', size = 'normal', icon, busy, ...rest }: ButtonProps) {
  const { className, onClick, children, ...button } = rest;
  const looks = classes(
    'btn',
    look !== 'plain' && look,
    size !== 'normal' && size,
    busy && 'busy',
    className,
  );
  return (
    <button
      type="button"
      className={looks}
      aria-busy={busy || undefined}
      aria-disabled={busy || undefined}
      onClick={busy ? (event) => event.preventDefault() : onClick}
      {...button}
    >
      {busy ? <Working /> : icon && <Icon name={icon} />}
      {children}
    </button>
  );
}

export interface IconButtonProps extends Omit<ButtonProps, 'children' | 'title' | 'icon'> {
  icon: IconName;
  /** What it does: read out, and shown when pointed at. */
  title: string;
}

/** A button without words, for actions that everybody knows by their sign. */
export function IconButton({
  icon,
  look = 'ghost',
  size = 'normal',
  title,
  className,
  ...rest
}: IconButtonProps) {
  return (
    <Button
      look={look}
      size={size}
      title={title}
      aria-label={title}
      className={classes('only', className)}
      {...rest}
    >
      <Icon name={icon} size={size === 'small' ? 14 : 16} />
    </Button>
  );
}

/** On the corner of a picture or a file, which it takes away. */
export function RemoveButton(button: ComponentProps<'button'>) {
  return (
    <button type="button" className="remove" {...button}>
      <Icon name="x" size={10} />
    </button>
  );
}

export interface LinkButtonProps extends ComponentProps<'button'> {
  /** `quiet` for what few people need, `danger` for what can't be undone. */
  look?: 'accent' | 'quiet' | 'danger';
}

/** An action among words or at the end of a row. */
export function LinkButton({ look = 'accent', className, ...button }: LinkButtonProps) {
  return (
    <button type="button" className={classes('link', look !== 'accent' && look, className)} {...button} />
  );
}
