import './lines.css';
import type { ComponentProps, ReactNode } from 'react';
import { Caret } from '../icons/icon.tsx';

interface LineFoldProps extends ComponentProps<'details'> {
  label: ReactNode;
  /** How it stands, at the right edge. */
  sum?: ReactNode;
}

/** One of the `.lines` that opens in place; give its content the class `inside`. */
export function LineFold({ label, sum, children, ...details }: LineFoldProps) {
  return (
    <details {...details}>
      <summary className="line">
        <Caret />
        <b>{label}</b>
        {sum && <span className="last">{sum}</span>}
      </summary>
      {children}
    </details>
  );
}
