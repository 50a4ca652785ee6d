import type { StorePlatform } from '../../../shared/records/product-code.ts';
import type {
  BoardReport,
  FixRequest,
  GuardViolation,
} from '../../../shared/records/publishing/publish-board.ts';
import type { TurnMark } from '../../../shared/records/publishing/publishing.ts';
import { storeRowOf } from '../../../shared/release/store-rows.ts';
import { type FixRefusal, fixRefusal } from '../builds/build-failure.ts';

/** One turn in which the agent was asked to mend something. */
export interface FixTurnResult {
  title: string;
  req: FixRequest;
  /** The last reply with a commit before it. */
  before?: string;
  changed: boolean;
  /** The turn failed or was stopped, so its change may be half of one. */
  unfinished?: 'error' | 'aborted';
  turnSha?: string;
  turn?: TurnMark;
  undoFiles?: string[];
  /** What the guard objects to. */
  violations?: GuardViolation[];
  otherFiles?: number;
  turnFiles?: string[];
  guardFailed?: boolean;
  /** The trial build afterwards was refused. */
  preflight?: { message: string; detail: string };
}

const systems = ['ios', 'android'] as const;

/** The system whose failed build the request is about. */
export const buildFixTarget = (id: string): StorePlatform | undefined =>
  systems.find((os) => id === `build-${os}`);

export const fixPlatform = (id: string): StorePlatform | undefined =>
  buildFixTarget(id) ?? systems.find((os) => id.startsWith(`${os}.`));

/** Half a repair may only be built where a trial has shown that it works, and who stops a turn wants no build of it. */
const mayBuildHalf = ({ req, unfinished }: FixTurnResult): boolean =>
  unfinished === 'error' && buildFixTarget(req.id) !== undefined;

/** Good enough to be built without another question. */
export const isCleanFix = (fix: FixTurnResult | undefined): boolean =>
  fix?.changed === true &&
  (!fix.unfinished || mayBuildHalf(fix)) &&
  !fix.violations?.length &&
  !fix.guardFailed &&
  !fix.preflight;

/** No checkup knows Apple's objections, so there only the turn's own end can tell. */
export const isFixResolved = ({ req, unfinished }: FixTurnResult, check: BoardReport['check']): boolean =>
  req.id === 'ios.rejection'
    ? !unfinished
    : !check?.items.some(({ id, status }) => id === req.id && status === 'fail');

export function isFixForOlderBuild(board: BoardReport | undefined, { id, buildId }: FixRequest): boolean {
  const target = buildFixTarget(id);
  const row = target && storeRowOf(board, target);
  return Boolean(buildId && row && row.build?.id !== buildId);
}

export function staleFixReason(board: BoardReport | undefined, req: FixRequest): FixRefusal | undefined {
  const target = buildFixTarget(req.id);
  const row = target && storeRowOf(board, target);
  if (!row || !req.buildId) return undefined;
  const isCurrent = row.status === 'failed' && row.build?.id === req.buildId;
  return isCurrent && row.build ? fixRefusal(row.build, row.codeSince) : 'stale';
}

/** What the guard objected to stays in sight while something else is mended; only its turn can't be undone any more. */
export const nextFixRecord = (previous: FixTurnResult | undefined, result: FixTurnResult): FixTurnResult =>
  previous?.violations?.length && !buildFixTarget(result.req.id)
    ? { ...previous, turnFiles: undefined }
    : result;
