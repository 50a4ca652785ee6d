import './skeleton.css';
import { classes } from '../controls/classes.ts';
import { SpinnerLine } from '../controls/tide.tsx';

export const Bone = ({ shape }: { shape?: 'square' | 'short' | 'title' | 'button' }) => (
  <i className={classes('bone', shape)} aria-hidden="true" />
);

/** Stands in for the list of products while the cloud answers. */
export function SideListSkeleton({ label }: { label: string }) {
  return (
    <div className="side-skeleton">
      <div className="row">
        <Bone shape="square" />
        <Bone />
      </div>
      <div className="row">
        <Bone shape="square" />
        <Bone shape="short" />
      </div>
      <SpinnerLine>{label}</SpinnerLine>
    </div>
  );
}

/** Stands in for the cloud's products that can be brought back. */
export function RestoreSkeleton({ label }: { label: string }) {
  return (
    <div className="restore-skeleton">
      {[1, 2, 3].map((row) => (
        <div key={row} className="row">
          <Bone shape="title" />
          <Bone />
          <Bone shape="short" />
          <Bone shape="button" />
        </div>
      ))}
      <SpinnerLine>{label}</SpinnerLine>
    </div>
  );
}
