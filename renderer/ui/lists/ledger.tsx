import './ledger.css';
import type { ComponentProps, ReactNode } from 'react';
import { classes } from '../controls/classes.ts';
import { Working } from '../controls/tide.tsx';
import { Icon } from '../icons/icon.tsx';
import type { IconName } from '../icons/icon-set.ts';

export function Ledger({ className, ...list }: ComponentProps<'ul'>) {
  return <ul className={classes('ledger', className)} {...list} />;
}

export interface LedgerRowProps {
  icon?: IconName;
  failed?: boolean;
  /** Why it is so, under the fact. */
  note?: ReactNode;
  /** The result or what can be done, at the right edge. */
  end?: ReactNode;
  children: ReactNode;
}

export function LedgerRow({ icon, failed, note, end, children }: LedgerRowProps) {
  return (
    <li className={failed ? 'failed' : undefined}>
      {icon && (
        <span className="mark">
          <Icon name={icon} />
        </span>
      )}
      <div className="says">
        {children}
        {note && <small>{note}</small>}
      </div>
      {end}
    </li>
  );
}

/** What a thing in a table is doing; the word always begins at the same edge. */
export function State({
  is,
  children,
}: {
  is?: 'failed' | 'testing' | 'live' | 'working';
  children: ReactNode;
}) {
  return (
    <span className={classes('state', is)}>
      {is === 'failed' ? <Icon name="x" /> : is === 'working' ? <Working /> : <i className="tide" />}
      {children}
    </span>
  );
}

/** Native rows and cells inside; the class `most` marks the one column that may be cut. */
export function Table({ className, ...table }: ComponentProps<'table'>) {
  return <table className={classes('table', className)} {...table} />;
}
