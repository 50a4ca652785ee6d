import './mascot.css';
import { useId } from 'react';
import { classes } from '../controls/classes.ts';

export interface MascotProps {
  /** Width and height in pixels. */
  size: number;
  /** Chews while work runs. */
  working?: boolean;
  /** Hops once and swallows; set it for a moment when work is counted. */
  gulping?: boolean;
  /** Draws a ring around the badge, filled by this share of it. */
  energy?: number;
}

/** The boat with a face. It greets and works, and never carries bad news. */
export function Mascot({ size, working, gulping, energy }: MascotProps) {
  const id = useId();
  const ringed = energy !== undefined;
  return (
    <span
      className={classes('mascot', working && 'working', gulping && 'gulping', ringed && 'ringed')}
      style={{ '--size': `${size}px` }}
      aria-hidden="true"
    >
      <svg viewBox="0 0 96 96" role="presentation">
        <defs>
          <linearGradient id={`${id}-sea`} x2="0" y2="1">
            <stop stopColor="#2a7199" />
            <stop offset="1" stopColor="#0d4a70" />
          </linearGradient>
          <linearGradient id={`${id}-ring`} x2="0" y2="1">
            <stop stopColor="var(--focus)" />
            <stop offset="1" stopColor="var(--accent)" />
          </linearGradient>
        </defs>
        {ringed && (
          <>
            <circle className="ring all" cx="48" cy="48" r="46" />
            <circle
              className="ring now"
              cx="48"
              cy="48"
              r="46"
              pathLength="1"
              stroke={`url(#${id}-ring)`}
              style={{ '--energy': Math.min(1, Math.max(0, energy)) }}
            />
          </>
        )}

        <g className="badge" clipPath="circle(48px at 48px 48px)">
          <circle className="sky" fill={`url(#${id}-sea)`} cx="48" cy="48" r="48" />
          <path className="sea" d="M0 64h96v32H0z" />

          <g className="stars">
            <path
              className="star"
              d="M15.5 32.6q0.8 3.6 4.4 4.4q-3.6 0.8 -4.4 4.4q-0.8 -3.6 -4.4 -4.4q3.6 -0.8 4.4 -4.4z"
            />
            <path className="star" d="M81 24q0.9 4.1 5 5q-4.1 0.9 -5 5q-0.9 -4.1 -5 -5q4.1 -0.9 5 -5z" />
            <path className="star" d="M67 10.5q0.5 2.5 3 3q-2.5 0.5 -3 3q-0.5 -2.5 -3 -3q2.5 -0.5 3 -3z" />
          </g>

          <g className="boat">
            <path className="mast" d="M43.5 48V14.5" />
            <path className="pennant" d="M42.5 12.5 32.2 15.6q-1.5.5-.2 1.5L42.5 21.5z" />
            <path
              className="sail"
              d="M46 16.5C60.5 19 72 29.5 75 40.8q.6 2.2-1.7 2.5C64 44.4 55 44.8 46 44.8z"
            />
            <path className="sail lit" d="M46 16.5C54 23 58 33.5 57.6 44.6 54 44.8 50 44.8 46 44.8z" />
            <path
              className="body"
              d="M17 46.2C33 50.8 58 50.3 78.5 42.8c4-1.5 6.4.6 6.1 4.5C83.2 66 69 82 48 82 27 82 12.3 67.5 11.5 50.6c-.2-3.9 1.8-5.5 5.5-4.4z"
            />
            <path className="rim" d="M14.2 49.2C33 54.3 60 53.4 82 45.2" />

            <g className="eyes">
              <ellipse className="eye" cx="36" cy="60.5" rx="3.7" ry="4.3" />
              <ellipse className="eye" cx="58" cy="59.8" rx="3.7" ry="4.3" />
              <circle className="glint" cx="37.4" cy="58.9" r="1.4" />
              <circle className="glint" cx="59.4" cy="58.2" r="1.4" />
            </g>
            <ellipse className="cheek" cx="27.8" cy="66" rx="4.2" ry="2.7" />
            <ellipse className="cheek" cx="66.5" cy="64.9" rx="4.2" ry="2.7" />
            <path className="smile" d="M42.8 65.3q4.3 3.9 8.6-.3" />
            <ellipse className="mouth" cx="47" cy="66.3" rx="3.8" ry="3.1" />
          </g>
          <path className="sea near" d="M0 74.5q12-1.8 24 0t24 0 24 0 24 0v22H0z" />
          <path className="ripple" d="M22 81.5h30M60 81.5h9M36 87h22" />

          <g>
            <circle className="puff" cx="82" cy="68" r="3.6" />
            <circle className="puff" cx="87.5" cy="70" r="2.6" />
            <circle className="puff" cx="78" cy="71" r="2.4" />
          </g>

          <g className="burst">
            <path d="M87 49l4.5-2.5M87.5 56l5 .8M84.5 42l3-4.3" />
          </g>
        </g>
      </svg>
    </span>
  );
}
