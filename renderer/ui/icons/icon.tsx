import './icon.css';
import { classes } from '../controls/classes.ts';
import { type IconName, iconSet } from './icon-set.ts';

const stroke = {
  fill: 'none',
  stroke: 'currentColor',
  strokeLinecap: 'round',
  strokeLinejoin: 'round',
} as const;

export interface IconProps {
  name: IconName;
  /** 14 beside text, 16 in toolbars, 22 for examples. */
  size?: number;
  className?: string;
}

export function Icon({ name, size = 14, className }: IconProps) {
  return (
    <svg
      className={classes('ico', className)}
      width={size}
      height={size}
      viewBox="0 0 24 24"
      strokeWidth={2}
      aria-hidden="true"
      {...stroke}
      // biome-ignore lint/security/noDangerouslySetInnerHtml: our own drawings, fixed when the page is built
      dangerouslySetInnerHTML={{ __html: iconSet[name] ?? '' }}
    />
  );
}

/** The chevron of folds and drop-downs: right when closed, down when open. */
export function Caret({ open = false }: { open?: boolean }) {
  return (
    <svg
      className={classes('ico caret-ico', open && 'open')}
      width={10}
      height={10}
      viewBox="0 0 24 24"
      strokeWidth={2.5}
      aria-hidden="true"
      {...stroke}
    >
      <path d="m9 6 6 6-6 6" />
    </svg>
  );
}

export function GithubMark({ size = 16 }: { size?: number }) {
  return (
    <svg
      className="ico"
      width={size}
      height={size}
      viewBox="0 0 16 16"
      fill="currentColor"
      aria-hidden="true"
    >
      <path d="M8 0C3.58 0 0 3.58 0 8c0 3.54 2.29 6.53 5.47 7.59.4.07.55-.17.55-.38 0-.19-.01-.82-.01-1.49-2.01.37-2.53-.49-2.69-.94-.09-.23-.48-.94-.82-1.13-.28-.15-.68-.52-.01-.53.63-.01 1.08.58 1.23.82.72 1.21 1.87.87 2.33.66.07-.52.28-.87.51-1.07-1.78-.2-3.64-.89-3.64-3.95 0-.87.31-1.59.82-2.15-.08-.2-.36-1.02.08-2.12 0 0 .67-.21 2.2.82.64-.18 1.32-.27 2-.27s1.36.09 2 .27c1.53-1.04 2.2-.82 2.2-.82.44 1.1.16 1.92.08 2.12.51.56.82 1.27.82 2.15 0 3.07-1.87 3.75-3.65 3.95.29.25.54.73.54 1.48 0 1.07-.01 1.93-.01 2.2 0 .21.15.46.55.38A8.01 8.01 0 0 0 16 8c0-4.42-3.58-8-8-8" />
    </svg>
  );
}
