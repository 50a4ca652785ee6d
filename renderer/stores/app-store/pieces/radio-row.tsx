import '../../../ui/lists/lines.css';
import '../../../ui/controls/field.css';
import { useId } from 'react';

interface RadioRowProps<Value extends string> {
  /** Read out before the choices. */
  label: string;
  value: Value | undefined;
  choices: Record<Value, string>;
  disabled?: boolean;
  onChange(value: Value): void;
}

export function RadioRow<Value extends string>({
  label,
  value,
  choices,
  disabled,
  onChange,
}: RadioRowProps<Value>) {
  const name = useId();
  const values: Value[] = [];
  for (const choice in choices) values.push(choice);
  return (
    <div className="acts" role="radiogroup" aria-label={label}>
      {values.map((choice) => (
        <label key={choice} className="check">
          <input
            type="radio"
            name={name}
            checked={choice === value}
            disabled={disabled}
            onChange={() => onChange(choice)}
          />
          {choices[choice]}
        </label>
      ))}
    </div>
  );
}
