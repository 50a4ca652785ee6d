import './marks.css';
import type { ReactNode } from 'react';
import { classes } from '../controls/classes.ts';
import { Icon } from '../icons/icon.tsx';

/** A state in a word. Amber only for what waits for the person. */
export function Pill({
  tone,
  children,
}: {
  tone?: 'accent' | 'success' | 'attention' | 'danger';
  children: ReactNode;
}) {
  return <span className={classes('pill', tone)}>{children}</span>;
}

export type ProductKind = 'web' | 'app' | 'game';
const kindIcons = { web: 'globe', app: 'phone', game: 'game' } as const;

export function KindTag({ kind, children }: { kind: ProductKind; children?: ReactNode }) {
  return (
    <span className="mode-tag">
      <Icon name={kindIcons[kind]} />
      {children}
    </span>
  );
}

/** The first letter of a name, or the picture once there is one. Decorative: the name stands beside it. */
export function Avatar({
  name,
  kind = 'web',
  picture,
  size = 28,
  off,
}: {
  name: string;
  kind?: ProductKind | 'person';
  picture?: string;
  size?: number;
  /** Nobody is there: signed out, or not yet known. */
  off?: boolean;
}) {
  const letter = [...name.trim()][0]?.toUpperCase() ?? '';
  return (
    <span
      className={classes('avatar', kind, off && 'off')}
      style={{ '--size': `${size}px` }}
      aria-hidden="true"
    >
      {picture ? <img src={picture} alt="" draggable={false} /> : letter}
    </span>
  );
}
