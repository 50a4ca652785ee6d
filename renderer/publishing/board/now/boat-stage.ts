import type { OsPublishStatus } from '../../../../shared/release/os-status.ts';
import { stateOf } from '../../../../shared/release/steps.ts';
import type { HullProps } from '../../../ui/boat/hull.tsx';
import type { FocusInput } from './focus-input.ts';

/** Planks for the build, paint for the way to the testers, the sail for the review; afloat in the store. */
export function boatStage(input: OsPublishStatus & Pick<FocusInput, 'release'>): HullProps {
  const { steps = [], state, building, release } = input;
  const afloat =
    stateOf(steps, 'live') === 'done' || Boolean(release?.liveVersion) || release?.stage === 'released';
  if (afloat) return { frames: 1, planks: 1, paint: 1, sail: 1, afloat };
  if (stateOf(steps, 'build') !== 'done')
    return { frames: 1, planks: building || state === 'fail' ? 0.5 : 0 };
  const paint = steps.filter((step) => step.state === 'done').length / steps.length;
  return { frames: 1, planks: 1, paint, sail: release && release.stage !== 'draft' ? 0.5 : 0 };
}

const length = ({ planks = 0, paint = 0, sail = 0 }: HullProps) => planks + paint + sail;

/** The boat of the system that has come furthest. */
export const furthestBoat = (systems: readonly OsPublishStatus[]): HullProps =>
  systems.map(boatStage).reduce((one, other) => (length(other) > length(one) ? other : one), { frames: 1 });
