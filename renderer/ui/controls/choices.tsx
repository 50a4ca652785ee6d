import './choices.css';
import './field.css';
import { type AriaAttributes, type AriaRole, type ComponentProps, type ReactNode, useId } from 'react';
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

/** The buttons of a row. It is one stop for Tab: the chosen one, or the first that can be. */
function members<Value extends string>(
  { choices, value, onChange }: Omit<ChoicesProps<Value>, 'label'>,
  tell: (chosen: boolean) => AriaAttributes & { role: AriaRole },
) {
  const open = choices.filter(({ disabled }) => !disabled);
  const stop = open.find((choice) => choice.value === value) ?? open[0];
  return choices.map((choice) => (
    <button
      key={choice.value}
      type="button"
      {...tell(choice.value === value)}
      tabIndex={choice === stop ? 0 : -1}
      title={choice.title}
      disabled={choice.disabled}
      onClick={() => onChange(choice.value)}
    >
      {choice.icon && <Icon name={choice.icon} />}
      {choice.label}
    </button>
  ));
}

/** The rooms of one place. Arrow keys move between them. */
export function Tabs<Value extends string>({ label, ...row }: ChoicesProps<Value>) {
  return (
    <div className="tabs" role="tablist" aria-label={label}>
      {members(row, (chosen) => ({ role: 'tab', 'aria-selected': chosen }))}
    </div>
  );
}

/** A few ways to see or do one thing, all in sight. Arrow keys move between them. */
export function Segments<Value extends string>({ label, ...row }: ChoicesProps<Value>) {
  return (
    <div className="segments" role="radiogroup" aria-label={label}>
      {members(row, (chosen) => ({ role: 'radio', 'aria-checked': chosen }))}
    </div>
  );
}

interface RadiosProps<Value extends string> {
  choices: readonly Pick<Choice<Value>, 'value' | 'label'>[];
  value: string | undefined;
  disabled?: boolean;
  onChange: (value: Value) => void;
}

/** Answers in words, of which one holds. The element around them names the question. */
export function Radios<Value extends string>({ choices, value, disabled, onChange }: RadiosProps<Value>) {
  const name = useId();
  return choices.map((choice) => (
    <label key={choice.value} className="check">
      <input
        type="radio"
        name={name}
        checked={choice.value === value}
        disabled={disabled}
        onChange={() => onChange(choice.value)}
      />
      {choice.label}
    </label>
  ));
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
