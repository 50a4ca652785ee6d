import './launch-simulation.css';
import { useLayoutEffect, useRef, useState } from 'react';
import { workspaceMessages } from '../../../../messages/workspace/workspace-messages.ts';
import { useLatest } from '../../../../ui/hooks/use-latest.ts';
import { useT } from '../../../../ui/language/locale.ts';
import { EscapeCloser } from '../../../../ui/modal/escape-closer.tsx';
import { prefersReducedMotion } from '../../../../ui/theme/reduced-motion.ts';
import type { DeviceOs } from '../../frames/devices.ts';
import type { LaunchModel } from '../launch-model.ts';
import { type LaunchPhase, playLaunch } from '../launch-timeline.ts';
import { LaunchHomeScreen } from './launch-home-screen.tsx';
import { LaunchIcon } from './launch-icon.tsx';

interface SimulationProps {
  view: LaunchModel;
  skin: DeviceOs;
  isLoaded(): boolean;
  /** Played to its end, or skipped. */
  onDone(): void;
}

/** The icon's outline on the screen; in shares of it, which hold however the phone is zoomed. */
function outlineOf(icon: Element, screen: Element, skin: DeviceOs): string {
  const [it, box] = [icon.getBoundingClientRect(), screen.getBoundingClientRect()];
  const edges = [
    (it.top - box.top) / box.height,
    (box.right - it.right) / box.width,
    (box.bottom - it.bottom) / box.height,
    (it.left - box.left) / box.width,
  ];
  const radius = skin === 'ios' ? 14 : icon.clientWidth / 2;
  return `inset(${edges.map((share) => `${share * 100}%`).join(' ')} round ${radius}px)`;
}

/** Plays once: the home screen, a tap on the icon, the splash growing out of it, a fade into the page. */
export function LaunchSimulation({ view, skin, ...calls }: SimulationProps) {
  const t = useT(workspaceMessages);
  const [phase, setPhase] = useState<LaunchPhase>('home');
  const [origin, setOrigin] = useState<string>();
  const screen = useRef<HTMLButtonElement>(null);
  const icon = useRef<HTMLSpanElement>(null);
  const latest = useLatest({ ...calls, skin });
  useLayoutEffect(
    () =>
      playLaunch({
        reducedMotion: prefersReducedMotion(),
        isLoaded: () => latest.current.isLoaded(),
        onPhase(next) {
          if (next === 'press' && icon.current && screen.current) {
            setOrigin(outlineOf(icon.current, screen.current, latest.current.skin));
          }
          if (next === 'done') latest.current.onDone();
          else setPhase(next);
        },
      }),
    [latest],
  );

  return (
    <button
      ref={screen}
      type="button"
      className={`lp-sim ${phase}`}
      title={t('launch.skip')}
      aria-label={`${t('launch.simLabel')} · ${t('launch.skip')}`}
      onClick={calls.onDone}
    >
      <EscapeCloser onClose={calls.onDone} />
      {phase !== 'splash' && phase !== 'fade' && <LaunchHomeScreen view={view} skin={skin} iconRef={icon} />}
      {phase !== 'home' && phase !== 'press' && <LaunchSplash view={view} skin={skin} origin={origin} />}
    </button>
  );
}

function LaunchSplash({ view, skin, origin }: { view: LaunchModel; skin: DeviceOs; origin?: string }) {
  const { image, mode, background, width } = view.splash;
  const fit = width ? { width, maxWidth: '80%' } : { width: '100%', height: '100%', objectFit: mode };
  return (
    <span className="lp-splash" style={{ background, '--origin': origin }}>
      {image ? <img src={image} alt="" style={fit} /> : <LaunchIcon icon={view.icon} skin={skin} size={96} />}
    </span>
  );
}
