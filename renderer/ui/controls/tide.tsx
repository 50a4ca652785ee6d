import './tide.css';
import type { ComponentProps } from 'react';

/** Draft: empty. Testing: half. Live: full. Changed: half and amber, what is online is behind. */
export type Stage = 'draft' | 'testing' | 'live' | 'changed';

/** How far a product has come. */
export function StageMark({ stage, label, title }: { stage: Stage; label: string; title?: string }) {
  return (
    <span className={`st st-${stage}`} title={title}>
      <i className="tide" />
      <span>{label}</span>
    </span>
  );
}

/** Something is being done; always beside the words that say what. */
export const Working = () => <i className="busy-mark" aria-hidden="true" />;

/** Read out as it appears and whenever its words change. */
export const SpinnerLine = ({ children, ...line }: Omit<ComponentProps<'p'>, 'className' | 'role'>) => (
  <p className="spinner-line" role="status" {...line}>
    <Working />
    {children}
  </p>
);
