import './guides.css';
import type { ReactNode } from 'react';
import { Caret } from '../../../../ui/icons/icon.tsx';

interface GuideStepProps {
  /** Its number, or how it stands. */
  mark: ReactNode;
  title: string;
  /** Without it the step is always open. */
  fold?: { open: boolean; toggle(): void };
  children: ReactNode;
}

export function GuideStep({ mark, title, fold, children }: GuideStepProps) {
  const head = (
    <>
      <span className="enroll-mark">{mark}</span>
      <b>{title}</b>
    </>
  );
  return (
    <li className="enroll-step">
      {fold ? (
        <button type="button" className="line" aria-expanded={fold.open} onClick={fold.toggle}>
          {head}
          <Caret open={fold.open} />
        </button>
      ) : (
        <div className="line">{head}</div>
      )}
      {fold?.open !== false && <div className="inside stack">{children}</div>}
    </li>
  );
}
