import type { ReactNode } from 'react';

/** Opens in the system's browser. */
export const OutLink = ({ href, children }: { href: string; children: ReactNode }) => (
  <a className="link" href={href} target="_blank" rel="noreferrer">
    {children}
  </a>
);
