import './slip.css';
import type { ReactNode } from 'react';
import { classes } from '../controls/classes.ts';
import { Hull } from './hull.tsx';
import { hullShares } from './hull-shares.ts';

interface SlipProps {
  /** How far the work has come, from 0 to 100: it builds the boat and fills the line below. */
  percent: number;
  /** What the work is called. */
  label: string;
  /** It goes no further. */
  stopped?: boolean;
  /** People can use what was made. */
  afloat?: boolean;
  /** Stands beside the boat. */
  children?: ReactNode;
}

/** The horizon on which a boat takes shape, from one edge of its container to the other. */
export const Slip = ({ percent, label, stopped, afloat, children }: SlipProps) => (
  <header className={classes('slip', stopped && 'stopped')}>
    {children}
    <Hull {...hullShares(percent)} afloat={afloat} />
    <div
      className="done-so-far"
      role="progressbar"
      aria-label={label}
      aria-valuenow={Math.round(percent)}
      style={{ '--value': percent / 100 }}
    />
  </header>
);
