import { useEffect, useId, useState } from 'react';
import { useT } from '../../../common/language/locale.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';

export type DisabledReason =
  `busy.${'aiWorking' | 'building' | 'publishing' | 'working' | 'loading'}` | 'store.viewOnlyNamed';

/** A title of the control's own, or of another area around it, stays. */
function explain(area: HTMLElement, mark: string, reason: string | undefined): void {
  for (const control of area.querySelectorAll<HTMLButtonElement>('button, input, select')) {
    const isOurs = control.dataset.reason === mark;
    if (reason && control.disabled && (isOurs || !control.hasAttribute('title'))) {
      control.title = reason;
      control.dataset.reason = mark;
    } else if (isOurs) {
      control.removeAttribute('title');
      delete control.dataset.reason;
    }
  }
}

/** Answers the `ref` for an area whose disabled controls all tell the same reason when pointed at. */
export function useDisabledReason(
  key: DisabledReason | undefined,
  owner?: string,
): (area: HTMLElement | null) => void {
  const t = useT(releaseMessages);
  const reason = key && t(key, { owner });
  const mark = useId();
  const [area, setArea] = useState<HTMLElement | null>(null);
  useEffect(() => {
    if (!area) return;
    explain(area, mark, reason);
    if (!reason) return;
    const changes = new MutationObserver(() => explain(area, mark, reason));
    changes.observe(area, { subtree: true, childList: true, attributeFilter: ['disabled'] });
    return () => changes.disconnect();
  }, [area, mark, reason]);
  return setArea;
}
