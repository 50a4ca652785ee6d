import './fold.css';
import type { ComponentProps, ReactNode } from 'react';
import { Caret } from '../icons/icon.tsx';
import { classes } from './classes.ts';

/** What explains but does not decide, behind its name. */
export function Fold({
  summary,
  className,
  children,
  ...details
}: { summary: ReactNode } & ComponentProps<'details'>) {
  return (
    <details className={classes('fold', className)} {...details}>
      <summary>
        <Caret />
        {summary}
      </summary>
      {children}
    </details>
  );
}
