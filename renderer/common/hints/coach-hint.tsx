import './coach-hint.css';
import { type CSSProperties, type MouseEvent, useEffect, useLayoutEffect, useState } from 'react';
import { createPortal } from 'react-dom';
import { inspireMessages } from '../../messages/inspire/inspire-messages.ts';
import { LinkButton } from '../controls/button.tsx';
import { useLatest } from '../hooks/use-latest.ts';
import { useT } from '../language/locale.ts';
import { type HintSide, hintPlacement, pointerOffset } from './hint-placement.ts';

export interface CoachHintProps {
  /** The `data-hint` name of the control it points at. */
  target: string;
  text: string;
  side?: HintSide;
  ttlMs?: number;
  onDone: () => void;
  action?: { label: string; onClick: () => void };
}

/** Points at one control, once, the first time it matters. */
export function CoachHint({ target, text, side = 'below', ttlMs = 9000, onDone, action }: CoachHintProps) {
  const t = useT(inspireMessages);
  const [place, setPlace] = useState<CSSProperties>();
  const done = useLatest(onDone);

  useLayoutEffect(() => {
    const anchor = document.querySelector(`[data-hint="${CSS.escape(target)}"]`);
    if (!anchor) return done.current();
    bringIntoView(anchor);
    const size = { width: window.innerWidth, height: window.innerHeight };
    const box = anchor.getBoundingClientRect();
    const corner = hintPlacement(box, side, size);
    setPlace({ ...corner, '--pointer': `${pointerOffset(box, corner.left)}px` });
  }, [target, side, done]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the time runs from the first sight on
  useEffect(() => {
    const timer = setTimeout(() => done.current(), ttlMs);
    return () => clearTimeout(timer);
  }, []);

  if (!place) return null;
  const only = (act: () => void) => (event: MouseEvent) => {
    event.stopPropagation();
    act();
  };
  return createPortal(
    // biome-ignore lint/a11y/useKeyWithClickEvents: its button does the same for the keyboard
    <div className={`hint ${side}`} role="status" data-for={target} style={place} onClick={onDone}>
      {text}
      <footer>
        {action && (
          <LinkButton
            onClick={only(() => {
              onDone();
              action.onClick();
            })}
          >
            {action.label}
          </LinkButton>
        )}
        <LinkButton look={action ? 'quiet' : 'accent'} onClick={only(onDone)}>
          {t('onboarding.gotIt')}
        </LinkButton>
      </footer>
    </div>,
    document.body,
  );
}

/** An anchor among the messages comes to the middle of their list. */
function bringIntoView(anchor: Element): void {
  const list = anchor.closest('.messages');
  if (!list) return;
  list.scrollTop +=
    anchor.getBoundingClientRect().top - list.getBoundingClientRect().top - list.clientHeight / 2;
}
