import './choices.css';
import type { ComponentProps, ReactNode } from 'react';
import { Icon } from '../icons/icon.tsx';
import type { IconName } from '../icons/icon-set.ts';
import { classes } from './classes.ts';

export interface Choice<Value extends string> {
  value: Value;
  label: ReactNode;
  icon?: IconName;
  title?: string;
  disabled?: boolean;
}

export interface ChoicesProps<Value extends string> {
  /** Read out before the choices. */
  label: string;
  choices: readonly Choice<Value>[];
  value: Value;
  onChange: (value: Value) => void;
}

/** The group is one stop for Tab: the chosen member, or the first that can be. */
function tabStop<Value extends string>(choices: readonly Choice<Value>[], value: Value): Value | undefined {
  const open = choices.filter(({ disabled }) => !disabled);
  return (open.find((choice) => choice.value === value) ?? open[0])?.value;
}

/** The rooms of one place. Arrow keys move between them. */
export function Tabs<Value extends string>({ label, choices, value, onChange }: ChoicesProps<Value>) {
  const stop = tabStop(choices, value);
  return (
    <div className="tabs" role="tablist" aria-label={label}>
      {choices.map((choice) => (
        <button
          key={choice.value}
          type="button"
          role="tab"
          aria-selected={choice.value === value}
          tabIndex={choice.value === stop ? 0 : -1}
          title={choice.title}
          disabled={choice.disabled}
          onClick={() => onChange(choice.value)}
        >
          {choice.label}
        </button>
      ))}
    </div>
  );
}

/** A few ways to see or do one thing, all in sight. Arrow keys move between them. */
export function Segments<Value extends string>({ label, choices, value, onChange }: ChoicesProps<Value>) {
  const stop = tabStop(choices, value);
  return (
    <div className="segments" role="radiogroup" aria-label={label}>
      {choices.map((choice) => (
        // biome-ignore lint/a11y/useSemanticElements: a native radio can't hold an icon and a label
        <button
          key={choice.value}
          type="button"
          role="radio"
          aria-checked={choice.value === value}
          tabIndex={choice.value === stop ? 0 : -1}
          title={choice.title}
          disabled={choice.disabled}
          onClick={() => onChange(choice.value)}
        >
          {choice.icon && <Icon name={choice.icon} />}
          {choice.label}
        </button>
      ))}
    </div>
  );
}

export interface ChipProps extends ComponentProps<'button'> {
  /** A chip that stays chosen; leave it out for one that only sends an answer. */
  on?: boolean;
  quiet?: boolean;
}

export function Chip({ on, quiet, className, children, ...button }: ChipProps) {
  return (
    <button
      type="button"
      className={classes('chip', on && 'on', quiet && 'quiet', className)}
      aria-pressed={on}
      {...button}
    >
      {on && <Icon name="tick" />}
      {children}
    </button>
  );
}
