import './lines.css';
import { Working } from '../../common/controls/tide.tsx';
import { Icon } from '../../common/icons/icon.tsx';
import type { IconName } from '../../common/icons/icon-set.ts';

/** `due` is still empty and waits for the person. */
export type SignKind = 'empty' | 'due' | 'half' | 'out' | 'working' | 'passed' | 'waits' | 'failed';

const icons: Partial<Record<SignKind, IconName>> = { passed: 'tick', waits: 'alert', failed: 'x' };

/** A mark in the 14 px column, on the first line of its text. */
export function Sign({ is, icon = is && icons[is] }: { is?: SignKind; icon?: IconName }) {
  return (
    <span className="sign" data-is={is} aria-hidden="true">
      {icon ? <Icon name={icon} /> : is === 'working' ? <Working /> : <i className="tide" />}
    </span>
  );
}
