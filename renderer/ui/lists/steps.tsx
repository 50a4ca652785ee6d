import './steps.css';
import type { ReactNode } from 'react';
import { Working } from '../controls/tide.tsx';
import { Icon } from '../icons/icon.tsx';

export interface Step {
  label: string;
  state: 'todo' | 'now' | 'done' | 'fail';
  note?: ReactNode;
  /** A person has the turn, not Tova: while this step is due, nothing moves. */
  still?: boolean;
}

const marks = {
  todo: <i className="tide" />,
  now: <Working />,
  done: <Icon name="tick" />,
  fail: <Icon name="x" />,
};

export function Steps({ steps }: { steps: readonly Step[] }) {
  return (
    <ol className="steps">
      {steps.map(({ label, state, note, still }) => (
        <li key={label} className={state} aria-current={state === 'now' ? 'step' : undefined}>
          <span className="mark">{still && state === 'now' ? <Icon name="clock" /> : marks[state]}</span>
          {label}
          {note && <small>{note}</small>}
        </li>
      ))}
    </ol>
  );
}

/** `value` runs from 0 to 1. */
export function Progress({ value, label }: { value: number; label: string }) {
  const share = Math.min(1, Math.max(0, value));
  return (
    <div
      className="progress"
      role="progressbar"
      aria-label={label}
      aria-valuenow={Math.round(share * 100)}
      style={{ '--value': share }}
    />
  );
}
