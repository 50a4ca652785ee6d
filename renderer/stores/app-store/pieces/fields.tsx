import './pieces.css';
import { type ChangeEvent, useId } from 'react';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { Radios } from '../../../ui/controls/choices.tsx';
import { TextArea, TextField } from '../../../ui/controls/field.tsx';
import { useT } from '../../../ui/language/locale.ts';

interface CountedFieldProps {
  label: string;
  value: string;
  max?: number;
  /** Inside the empty field, so only as long as fits there. */
  hint?: string;
  /** Under the field. */
  help?: string;
  multiline?: boolean;
  disabled?: boolean;
  onChange(text: string): void;
}

export function CountedField({ max, hint, multiline, onChange, ...field }: CountedFieldProps) {
  const { value } = field;
  const control = {
    ...field,
    maxLength: max,
    placeholder: hint ?? ' ',
    onChange: ({ target }: ChangeEvent<HTMLInputElement | HTMLTextAreaElement>) => onChange(target.value),
  };
  return (
    <div className="counted">
      {multiline ? <TextArea rows={5} {...control} /> : <TextField {...control} />}
      {max && <small className={value.length > max ? 'over' : undefined}>{`${value.length} / ${max}`}</small>}
    </div>
  );
}

interface YesNoFieldProps {
  label: string;
  value: string | undefined;
  /** The answer was guessed, and wants to be confirmed. */
  assumed?: boolean;
  disabled?: boolean;
  onChange(value: 'yes' | 'no'): void;
}

export function YesNoField({ label, value, assumed, disabled, onChange }: YesNoFieldProps) {
  const t = useT(releaseMessages);
  const id = useId();
  return (
    <div className="iosr-yn" role="radiogroup" aria-labelledby={id}>
      <span id={id}>
        {label}
        {assumed && <span className="iosr-assumed"> · {t('iosr.assumed')}</span>}
      </span>
      <Radios
        choices={(['yes', 'no'] as const).map((answer) => ({ value: answer, label: t(`iosr.${answer}`) }))}
        value={value}
        disabled={disabled}
        onChange={onChange}
      />
    </div>
  );
}
