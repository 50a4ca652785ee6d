import './notice.css';
import type { ReactNode } from 'react';
import { classes } from '../controls/classes.ts';
import { ErrorText } from '../errors/error-text.tsx';
import { Icon } from '../icons/icon.tsx';
import type { IconName } from '../icons/icon-set.ts';

/** `attention` only for what waits for the person. */
export type Tone = 'info' | 'attention' | 'danger' | 'success';

const signs = { info: 'info', attention: 'clock', danger: 'alert', success: 'tick' } as const;

interface Telling {
  tone?: Tone;
  icon?: IconName;
  /** Read out at once; leave it out for what was there before. */
  live?: boolean;
  /** The way out, at the right edge. */
  action?: ReactNode;
  children: ReactNode;
}

function Told({
  look,
  tone = 'info',
  icon = signs[tone],
  live,
  action,
  children,
}: Telling & { look: string }) {
  const role = tone === 'danger' ? 'alert' : 'status';
  return (
    <div className={classes(look, tone !== 'info' && tone)} role={live ? role : undefined}>
      <Icon name={icon} />
      <div>{children}</div>
      {action}
    </div>
  );
}

/** A line between two regions, with its way out at the right edge. */
export const Banner = (telling: Telling) => <Told look="banner" {...telling} />;

/** Something worth knowing, beside what it is about. */
export const Notice = (telling: Telling) => <Told look="notice" {...telling} />;

/** What went wrong, from `friendlyError` or `useAction`; nothing while all is well. */
export function ErrorNotice({ error, action }: { error: string; action?: ReactNode }) {
  if (!error) return null;
  return (
    <Notice tone="danger" live action={action}>
      <ErrorText text={error} />
    </Notice>
  );
}

/** Says for a moment what just happened, with the way back. */
export function Toast({ children, action }: { children: ReactNode; action?: ReactNode }) {
  return (
    <div className="toast" role="status">
      {children}
      {action}
    </div>
  );
}

/** A decision that the person has to make. */
export function Card({
  title,
  actions,
  children,
}: {
  title?: ReactNode;
  actions?: ReactNode;
  children?: ReactNode;
}) {
  return (
    <section className="card">
      {title && <h3>{title}</h3>}
      {children}
      {actions && <div className="actions">{actions}</div>}
    </section>
  );
}

export function EmptyState({ title }: { title: ReactNode }) {
  return (
    <div className="empty-state">
      <div className="water" />
      <h3>{title}</h3>
    </div>
  );
}
