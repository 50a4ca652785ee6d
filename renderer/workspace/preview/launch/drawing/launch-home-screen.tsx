import type { Ref } from 'react';
import type { DeviceOs } from '../../frames/devices.ts';
import type { LaunchModel } from '../launch-model.ts';
import { LaunchIcon } from './launch-icon.tsx';
import { PhoneStatusBar } from './phone-status-bar.tsx';

const homeTileCount = { ios: 16, android: 12 };
const homeAppSlot = { ios: 6, android: 5 };
const homeIconSize = { ios: 60, android: 54 };

const places = (count: number) => Array.from({ length: count }, (_, place) => place);

interface HomeScreenProps {
  view: LaunchModel;
  skin: DeviceOs;
  iconRef: Ref<HTMLSpanElement>;
}

/** The app among others, which are only hinted at. */
export function LaunchHomeScreen({ view, skin, iconRef }: HomeScreenProps) {
  return (
    <span className="lp-home" style={{ '--icon': `${homeIconSize[skin]}px` }}>
      <PhoneStatusBar tone="light" />
      <span className="lp-grid">
        {places(homeTileCount[skin]).map((place) =>
          place === homeAppSlot[skin] ? (
            <span key={place} className="lp-tile own">
              <span ref={iconRef}>
                <LaunchIcon icon={view.icon} skin={skin} size={homeIconSize[skin]} />
              </span>
              {view.label}
            </span>
          ) : (
            <span key={place} className="lp-tile other" style={{ opacity: 0.55 + ((place * 37) % 30) / 100 }}>
              <i />
            </span>
          ),
        )}
      </span>
      <span className={skin === 'ios' ? 'lp-dots' : 'lp-search'} />
      <span className="lp-dock">
        {places(4).map((place) => (
          <i key={place} />
        ))}
      </span>
    </span>
  );
}
