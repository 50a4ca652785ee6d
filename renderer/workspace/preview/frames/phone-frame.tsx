import type { ReactNode } from 'react';
import { classes } from '../../../ui/controls/classes.ts';
import { deviceOs, type PreviewDevice } from './devices.ts';
import { useBoxSize } from './use-box-size.ts';

const air = 32;

interface PhoneFrameProps {
  device: PreviewDevice;
  /** With the rounder corners of a whole screen, not of a browser's page. */
  app?: boolean;
  /** What the screen shows. */
  children: ReactNode;
}

/** A phone at its real size, or as large as the pane allows. */
export function PhoneFrame({ device: { id, w, h }, app, children }: PhoneFrameProps) {
  const { ref, width, height } = useBoxSize();
  const bezel = app ? 10 : 8;
  const fit = Math.min(1, (width - air) / (w + 2 * bezel), (height - air) / (h + 2 * bezel));
  const zoom = Math.max(0.3, fit);
  return (
    <div className={classes('phone-wrap', app && 'lp-wrap')} ref={ref}>
      <div
        className={classes('phone device', app && `app skin-${deviceOs(id)}`)}
        style={{ '--pw': `${w}px`, '--ph': `${h}px`, '--bezel': `${bezel}px`, '--zoom': zoom, zoom }}
      >
        <div className="phone-screen">{children}</div>
      </div>
    </div>
  );
}
