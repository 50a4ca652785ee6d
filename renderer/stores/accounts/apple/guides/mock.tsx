import type { ReactNode } from 'react';

/** A sketch of one of Apple's pages. The words beside it say the same. */
export const Mock = ({ children }: { children: ReactNode }) => (
  <div className="apple-mock" aria-hidden="true">
    {children}
  </div>
);

/** What is to be clicked or copied. */
export const MockHot = ({ children }: { children: ReactNode }) => <b className="asc-mock-hot">{children}</b>;

export const MockField = ({ label, children }: { label: string; children: ReactNode }) => (
  <span className="mock-field">
    <small>{label}</small>
    {children}
  </span>
);
