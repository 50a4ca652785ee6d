import { useEffect, useState } from 'react';
import { releaseMessages } from '../../messages/release/release-messages.ts';
import { useT } from '../language/locale.ts';

export type DisabledReason =
  `busy.${'aiWorking' | 'building' | 'publishing' | 'working' | 'loading'}` | 'store.viewOnlyNamed';

/** A title of the control's own stays, also one that it got meanwhile, and one from another area around it. */
function explain(area: HTMLElement, told: WeakMap<Element, string>, reason: string | undefined): void {
  for (const control of area.querySelectorAll<HTMLButtonElement>('button, input, select')) {
    const isOurs = control.title !== '' && control.title === told.get(control);
    if (reason && control.disabled && (isOurs || !control.hasAttribute('title'))) {
      control.title = reason;
      told.set(control, reason);
    } else if (isOurs) control.removeAttribute('title');
  }
}

/** Answers the `ref` for an area whose disabled controls all tell the same reason when pointed at. */
export function useDisabledReason(
  key: DisabledReason | undefined,
  owner?: string,
): (area: HTMLElement | null) => void {
  const t = useT(releaseMessages);
  const reason = key && t(key, { owner });
  const [told] = useState(() => new WeakMap<Element, string>());
  const [area, setArea] = useState<HTMLElement | null>(null);
  useEffect(() => {
    if (!area) return;
    explain(area, told, reason);
    if (!reason) return;
    const changes = new MutationObserver(() => explain(area, told, reason));
    changes.observe(area, { subtree: true, childList: true, attributeFilter: ['disabled'] });
    return () => changes.disconnect();
  }, [area, told, reason]);
  return setArea;
}
