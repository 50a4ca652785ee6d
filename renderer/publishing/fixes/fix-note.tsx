import './fixes.css';
import type { ReactNode } from 'react';
import { classes } from '../../ui/controls/classes.ts';
import { Icon } from '../../ui/icons/icon.tsx';

const signs = { passed: 'tick', waits: 'alert', failed: 'x', plain: 'info' } as const;

interface FixNoteProps {
  tone: keyof typeof signs;
  role?: 'status' | 'alert';
  /** Beside the words. */
  picture?: ReactNode;
  actions?: ReactNode;
  children: ReactNode;
}

/** A mark, what has happened, and what can be done about it. */
export function FixNote({ tone, role = 'status', picture, actions, children }: FixNoteProps) {
  return (
    <section className={classes('pubb-tovafix', tone)} role={role}>
      <Icon name={signs[tone]} />
      <div className="pubb-tovafix-text">
        {children}
        {actions && <div className="pubb-tovafix-actions">{actions}</div>}
      </div>
      {picture}
    </section>
  );
}
