import './failure.css';
import type { ReactNode } from 'react';
import { ErrorText } from '../errors/error-text.tsx';
import { Icon } from '../icons/icon.tsx';

/** A red mark and what happened; nothing while all is well. */
export function Failure({ error, children }: { error: string; children?: ReactNode }) {
  if (!error) return null;
  return (
    <div className="failure" role="alert">
      <Icon name="x" />
      <div>
        <ErrorText text={error} />
      </div>
      {children}
    </div>
  );
}
