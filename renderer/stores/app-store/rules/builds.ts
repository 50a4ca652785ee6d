import type {
  AppStoreBuild,
  AppStoreState,
} from '../../../../shared/records/publishing/app-store-release.ts';

const listedAtFirst = 3;

export function buildLabel({ ascBuildId, version, buildNumber }: AppStoreBuild): string {
  const build = buildNumber ? `build ${buildNumber}` : ascBuildId.slice(0, 8);
  return version ? `${version}(${build})` : build;
}

export const needsBuildPick = ({ builds, buildPicked, stage }: AppStoreState): boolean =>
  builds.length > 1 && !buildPicked && stage === 'draft';

/** The newest few, and the chosen one wherever it stands. */
export const firstBuilds = (
  builds: readonly AppStoreBuild[],
  chosenId: string | undefined,
): AppStoreBuild[] => builds.filter(({ ascBuildId }, at) => at < listedAtFirst || ascBuildId === chosenId);
