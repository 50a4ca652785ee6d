import './hull.css';
import { useId } from 'react';
import { classes } from '../controls/classes.ts';
import * as lines from './hull-lines.ts';

export interface HullProps {
  /** How far the work has come, each from 0 to 1: frames, then planks, paint and the sail. */
  frames?: number;
  planks?: number;
  paint?: number;
  sail?: number;
  /** People can use it. */
  afloat?: boolean;
}

const wholeSide = 'M-20 -20H1000V300H-20Z';

/** The boat that takes shape: stands on a horizon wherever something is being made, as long as `--length` says. */
export function Hull({ frames = 0, planks = 0, paint = 0, sail = 0, afloat }: HullProps) {
  const id = useId();
  const clip = (name: string | number) => `url(#${id}-${name})`;
  const shares = { '--frames': frames, '--planks': planks, '--paint': paint, '--sail': sail };

  const layer = (name: 'plank' | 'paint') =>
    lines.delays.map((delay, i) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: the planks never change places
      <g key={i} clipPath={clip(i)}>
        <path className={name} style={{ '--late': delay }} d={wholeSide} />
      </g>
    ));
  const seams = (name: 'plan' | 'seam' | 'lap') =>
    lines.seams.map(({ line, delay }) => (
      <path key={line} className={name} style={{ '--late': delay }} d={line} />
    ));

  return (
    <span className={classes('hull', afloat && 'afloat')} style={shares} aria-hidden="true">
      <svg viewBox="0 -700 1000 700" role="presentation">
        <defs>
          <clipPath id={`${id}-air`}>
            <path d="M-400 0H1400V900H-400Z" />
          </clipPath>
          <clipPath id={`${id}-hull`}>
            <path d={lines.outline} />
          </clipPath>
          {lines.planks.map((plank, i) => (
            <clipPath key={plank} id={`${id}-${i}`} clipPath={clip('hull')}>
              <path d={plank} />
            </clipPath>
          ))}
        </defs>
        <g transform="scale(1 -1)" clipPath={clip('air')}>
          <g className="boat">
            <path className="plan aloft" d={`${lines.mainSail}${lines.foreSail}M463 128V672`} />
            {lines.frames.map((frame, i) => (
              <g key={frame}>
                <path className="plan" d={frame} />
                <path className="frame" style={{ '--i': i }} d={frame} />
              </g>
            ))}
            {layer('plank')}
            <g clipPath={clip('hull')}>
              {seams('plan')}
              {seams('seam')}
            </g>
            {layer('paint')}
            <g clipPath={clip('hull')}>{seams('lap')}</g>
            <path className="plan edge" d={lines.outline} />
            <path className="keel" d={lines.keel} />
            <path className="rail" style={{ '--late': lines.delays[5] }} d={lines.rail} />
            <g className="rig">
              <path className="mast" d={lines.spars} />
              <path className="cloth" d={lines.mainSail} />
              <path className="cloth fore" d={lines.foreSail} />
              <path className="pennant" d={lines.pennant} />
            </g>
          </g>
        </g>
      </svg>
    </span>
  );
}
