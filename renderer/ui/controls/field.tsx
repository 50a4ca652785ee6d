import './field.css';
import { type ComponentProps, type ReactNode, useId } from 'react';
import { localeTags } from '../../../shared/messages/languages.ts';
import { Icon } from '../icons/icon.tsx';
import { useLocale } from '../language/locale.ts';
import { classes } from './classes.ts';

interface Described {
  label?: ReactNode;
  help?: ReactNode;
  /** What is wrong with the entry and how to mend it. */
  error?: ReactNode;
}

export type TextFieldProps = Described & ComponentProps<'input'>;
export type TextAreaProps = Described & ComponentProps<'textarea'> & { counter?: boolean };

/** One line of text. Without a `label` give it an `aria-label`. */
export function TextField({ label, help, error, className, ...input }: TextFieldProps) {
  const [field, described] = useDescribed({ label, help, error }, input.id);
  return field(<input placeholder=" " {...input} {...described} className={classes('input', className)} />);
}

/** Several lines; with `counter` it tells how many of `maxLength` characters are used. */
export function TextArea({ label, help, error, counter, className, ...input }: TextAreaProps) {
  const tag = localeTags[useLocale()];
  const used = String(input.value ?? input.defaultValue ?? '').length;
  const count = counter && input.maxLength !== undefined && (
    <span className="count">{`${used.toLocaleString(tag)} / ${input.maxLength.toLocaleString(tag)}`}</span>
  );
  const [field, described] = useDescribed({ label, error, help, count }, input.id);
  return field(<textarea rows={3} {...input} {...described} className={classes('input', className)} />);
}

function useDescribed({ label, help, error, count }: Described & { count?: ReactNode }, givenId?: string) {
  const ownId = useId();
  const id = givenId ?? ownId;
  const noteId = `${id}-note`;
  const hasNote = Boolean(error || help || count);
  const described = {
    id,
    'aria-invalid': error ? true : undefined,
    'aria-describedby': hasNote ? noteId : undefined,
  } as const;
  const field = (control: ReactNode) => (
    <div className="field">
      {label && <label htmlFor={id}>{label}</label>}
      {control}
      {error ? (
        <small className="field-error" id={noteId} role="alert">
          <Icon name="alert" />
          <span>{error}</span>
        </small>
      ) : (
        hasNote && (
          <small className="help" id={noteId}>
            {help && <span>{help}</span>}
            {count}
          </small>
        )
      )}
    </div>
  );
  return [field, described] as const;
}

export function Check({ children, ...input }: Omit<ComponentProps<'input'>, 'type'>) {
  return (
    <label className="check">
      <input type="checkbox" {...input} />
      {children}
    </label>
  );
}

export interface ToggleSwitchProps {
  on: boolean;
  onChange: (on: boolean) => void;
  label: string;
  disabled?: boolean;
}

export function ToggleSwitch({ on, onChange, label, disabled }: ToggleSwitchProps) {
  return (
    <button
      type="button"
      role="switch"
      className="switch"
      aria-checked={on}
      aria-label={label}
      disabled={disabled}
      onClick={() => onChange(!on)}
    />
  );
}

/** A setting: what it is on the left, its control on the right. */
export function SettingRow({
  label,
  hint,
  children,
}: {
  label: ReactNode;
  hint?: ReactNode;
  children: ReactNode;
}) {
  return (
    <div className="setting-row">
      <div>
        {label}
        {hint && <small>{hint}</small>}
      </div>
      {children}
    </div>
  );
}
