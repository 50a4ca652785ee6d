import './slip.css';
import type { ReactNode } from 'react';
import { classes } from '../controls/classes.ts';
import { Hull, type HullProps } from './hull.tsx';
import { hullShares } from './hull-shares.ts';

interface DoneSoFarProps {
  /** How far the work has come, from 0 to 100. */
  percent: number;
  /** What the work is called, while it runs. */
  label?: string;
  /** It goes no further. */
  stopped?: boolean;
}

/** Fills the lower edge of what it stands in. */
export function DoneSoFar({ percent, label, stopped }: DoneSoFarProps) {
  const progress = label && {
    role: 'progressbar',
    'aria-label': label,
    'aria-valuenow': Math.round(percent),
  };
  return (
    <div
      className={classes('done-so-far', stopped && 'stopped')}
      style={{ '--value': percent / 100 }}
      {...progress}
    />
  );
}

export interface SlipProps extends DoneSoFarProps {
  /** Unless it is the work's percentage that builds it. */
  boat?: HullProps;
  /** People can use what was made: the line is water again. */
  arrived?: boolean;
  /** Stands beside the boat. */
  children?: ReactNode;
}

/** The horizon on which a boat takes shape, from one edge of its container to the other. */
export const Slip = ({ boat, arrived, children, ...line }: SlipProps) => (
  <header className={classes('slip', arrived && 'arrived')}>
    {children}
    <Hull {...(boat ?? hullShares(line.percent))} />
    <DoneSoFar {...line} />
  </header>
);
