import './form.css';
import { useId } from 'react';

interface DescribedChoicesProps<Value extends string> {
  choices: readonly { value: Value; title: string; more: string }[];
  value: Value;
  onChange: (value: Value) => void;
}

/** Ways that need a sentence each. */
export function DescribedChoices<Value extends string>({
  choices,
  value,
  onChange,
}: DescribedChoicesProps<Value>) {
  const group = useId();
  return (
    <div className="strategies">
      {choices.map((choice) => (
        <label key={choice.value}>
          <input
            type="radio"
            name={group}
            checked={choice.value === value}
            onChange={() => onChange(choice.value)}
          />
          <b>{choice.title}</b>
          <small>{choice.more}</small>
        </label>
      ))}
    </div>
  );
}
