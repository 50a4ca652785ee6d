import { type ReactNode, useId } from 'react';
import { Check } from '../../ui/controls/field.tsx';

interface RenameRowProps {
  title: string;
  check?: boolean;
  /** Without it there is nothing to choose. */
  onCheck?(on: boolean): void;
  disabled?: boolean;
  children: ReactNode;
}

export function RenameRow({ title, check, onCheck, disabled, children }: RenameRowProps) {
  const id = useId();
  return (
    <li className="rename-row">
      {onCheck && (
        <Check
          id={id}
          checked={check}
          disabled={disabled}
          onChange={({ target }) => onCheck(target.checked)}
        />
      )}
      <b>{onCheck ? <label htmlFor={id}>{title}</label> : title}</b>
      <small>{children}</small>
    </li>
  );
}
