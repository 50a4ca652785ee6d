import './coach-hint.css';
import { type MouseEvent, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { inspireMessages } from '../../messages/inspire/inspire-messages.ts';
import { LinkButton } from '../controls/button.tsx';
import { useLatest } from '../hooks/use-latest.ts';
import { useT } from '../language/locale.ts';
import { hintGround } from './hint-ground.ts';
import { type HintPlace, hintPlacement } from './hint-placement.ts';

export interface CoachHintProps {
  /** The `data-hint` name of the control it points at. */
  target: string;
  text: string;
  ttlMs?: number;
  /** It had a place to stand, so the person has had it. */
  onSeen?: () => void;
  onDone: () => void;
  action?: { label: string; onClick: () => void };
}

/** Points at one control, once, the first time it matters. It covers no control and moves nothing, and waits unseen until there is a place for that. */
export function CoachHint({ target, text, ttlMs = 9000, onSeen, onDone, action }: CoachHintProps) {
  const t = useT(inspireMessages);
  const hint = useRef<HTMLDivElement>(null);
  const place = useHintPlace(target, hint, onDone);
  const seen = place !== undefined;
  const latest = useLatest({ onSeen, onDone });

  const [wasSeen, setWasSeen] = useState(false);
  if (seen && !wasSeen) setWasSeen(true);
  useEffect(() => {
    if (!wasSeen) return;
    latest.current.onSeen?.();
    const timer = setTimeout(() => latest.current.onDone(), ttlMs);
    return () => clearTimeout(timer);
  }, [wasSeen, ttlMs, latest]);

  const only = (act: () => void) => (event: MouseEvent) => {
    event.stopPropagation();
    act();
  };
  return createPortal(
    // biome-ignore lint/a11y/useKeyWithClickEvents: its button does the same for the keyboard
    <div
      ref={hint}
      className={`hint ${place?.side ?? 'waiting'}`}
      role="status"
      data-for={target}
      style={place && { left: place.left, top: place.top, '--tip': `${place.tip}px` }}
      onClick={onDone}
    >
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

/** How often it looks whether something has grown or moved around it. */
const lookEveryMs = 150;

function placeAt(target: Element, hint: HTMLElement): HintPlace | undefined {
  const ground = hintGround(target, hint);
  const size = { width: hint.offsetWidth, height: hint.offsetHeight };
  return ground && hintPlacement(target.getBoundingClientRect(), size, ground);
}

/** Follows the target, and ends with it. Where the target has no ground of its own, the hint points at what holds it. */
function useHintPlace(target: string, hint: React.RefObject<HTMLDivElement | null>, onGone: () => void) {
  const [place, setPlace] = useState<HintPlace>();
  const gone = useLatest(onGone);
  useLayoutEffect(() => {
    const follow = () => {
      const anchor = document.querySelector(`[data-hint="${CSS.escape(target)}"]`);
      if (!anchor || !hint.current) return gone.current();
      const around = anchor.parentElement?.closest('[data-hint]');
      const next = placeAt(anchor, hint.current) ?? (around ? placeAt(around, hint.current) : undefined);
      setPlace((now) => (JSON.stringify(now) === JSON.stringify(next) ? now : next));
    };
    follow();
    const timer = setInterval(follow, lookEveryMs);
    addEventListener('resize', follow);
    addEventListener('scroll', follow, true);
    return () => {
      clearInterval(timer);
      removeEventListener('resize', follow);
      removeEventListener('scroll', follow, true);
    };
  }, [target, hint, gone]);
  return place;
}
