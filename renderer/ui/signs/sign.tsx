import './sign.css';
import type { ReactNode } from 'react';
import { Working } from '../controls/tide.tsx';
import { Icon } from '../icons/icon.tsx';
import type { SignKind } from './sign-kind.ts';

const marks: Record<SignKind, ReactNode> = {
  empty: <i className="tide" />,
  half: <i className="tide" />,
  out: <i className="tide" />,
  behind: <i className="tide" />,
  due: <Icon name="alert" />,
  next: <Icon name="arrow" />,
  working: <Working />,
  waiting: <Icon name="clock" />,
  passed: <Icon name="tick" />,
  failed: <Icon name="x" />,
  settings: <Icon name="settings" />,
  web: <Icon name="globe" />,
  code: <Icon name="file" />,
  history: <Icon name="history" />,
};

/** How something stands: a mark in the column before its words. */
export const Sign = ({ is }: { is: SignKind }) => (
  <span className="sign" data-is={is} aria-hidden="true">
    {marks[is]}
  </span>
);

/** A mark and its sentence, what explains it, and what can be done. */
export function Says({
  sign,
  title,
  note,
  children,
}: {
  sign: SignKind;
  title: string;
  note?: ReactNode;
  children?: ReactNode;
}) {
  return (
    <div className="statement">
      <Sign is={sign} />
      <p>{title}</p>
      {note && <div className="muted">{note}</div>}
      {children && <div className="statement-acts">{children}</div>}
    </div>
  );
}
