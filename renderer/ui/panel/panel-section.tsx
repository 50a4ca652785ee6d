import { type ReactNode, type Ref, useState } from 'react';
import { Caret } from '../icons/icon.tsx';

export interface PanelSectionProps {
  title: string;
  /** How it stands, in a few words. */
  value?: string;
  /** Unfolds it; folding is left to the person. */
  open?: boolean;
  ref?: Ref<HTMLDetailsElement>;
  children: ReactNode;
}

/** A folding section of a panel. What it holds is first drawn, and asks the cloud, when it is first opened. */
export function PanelSection({ title, value, open = false, ref, children }: PanelSectionProps) {
  const [wasOpened, setWasOpened] = useState(open);
  if (open && !wasOpened) setWasOpened(true);
  return (
    <details ref={ref} className="panel-section" open={wasOpened} onToggle={() => setWasOpened(true)}>
      <summary>
        <Caret />
        <b>{title}</b>
        {value && <small className="faint cut">{value}</small>}
      </summary>
      {wasOpened && <div className="stack">{children}</div>}
    </details>
  );
}
