import type { AppStoreState } from '../../../../shared/records/publishing/app-store-release.ts';
import type { BoardReport, BoardRow } from '../../../../shared/records/publishing/publish-board.ts';
import { rejectedWithNewerBuild } from '../../../../shared/release/app-store-stage.ts';
import { hasReachedAppStore } from '../../../../shared/release/next-thing.ts';
import type { PublishExtras } from '../../../../shared/release/publish-extras.ts';
import type { FocusRowKey } from '../../../release/board/publish-focus.ts';
import { buildStanding, osSign, type PublishTranslate } from '../../../release/progress/os-texts.ts';
import { dateTimeInText } from '../../../ui/labels/dates.ts';
import type { SignKind } from '../../../ui/signs/sign-kind.ts';
import type { FocusInput } from './focus-input.ts';

type StageText = (stage: AppStoreState['stage']) => string;

/** One part of the product, and how it stands in a line. */
export interface FocusRow {
  key: FocusRowKey;
  label: string;
  note?: string;
  sign: SignKind;
  sum: string;
  /** `sum` is an address, which begins with no capital. */
  isAddress?: boolean;
}

/** `stageText` words a stage of the App Store. */
export function focusRows(
  board: BoardReport,
  extras: PublishExtras,
  input: FocusInput,
  t: PublishTranslate,
  stageText: StageText,
): FocusRow[] {
  const { os, state, hasBackend } = input;
  const web = board.rows.find((row) => row.target === 'web');
  const isOn = state !== undefined && state !== 'off';
  const storeLabel = t(os === 'ios' ? 'focus.iosTest' : 'focus.androidFlow');
  const rows: (FocusRow | false | undefined)[] = [
    hasBackend && {
      key: 'backend',
      label: t('focus.backend'),
      note: t('focus.backendNote'),
      ...backendSum(input, t),
    },
    web && { key: 'web', label: t('pubb.row.web'), ...webSum(web, t) },
    isOn && {
      key: 'store',
      label: storeLabel,
      sign: osSign(input),
      sum: storeSum(input, t),
    },
    isOn && os === 'ios' && { key: 'release', label: t('focus.release'), ...releaseSum(input, t, stageText) },
    state !== 'off' && { key: 'settings', label: t('focus.settings'), ...settingsSum(extras, input, t) },
  ];
  return rows.flatMap((row) => row || []);
}

type Sum = Pick<FocusRow, 'sign' | 'sum'>;

function backendSum(input: FocusInput, t: PublishTranslate): Sum {
  const { backend, building, deploying } = input;
  if (building) return { sign: 'half', sum: t('focus.beWithBuild') };
  if (!backend) return { sign: 'empty', sum: '' };
  const { lastAt, envAfter, codeAfter } = backend;
  const sign = deploying ? 'working' : 'due';
  if (!lastAt) return { sign, sum: t('focus.beNever') };
  if (!input.isServerBehind) return { sign: 'out', sum: t('focus.beLive', { time: dateTimeInText(lastAt) }) };
  return {
    sign,
    sum: envAfter > 0 ? t('focus.beEnv', { n: envAfter }) : t('focus.beCode', { n: codeAfter }),
  };
}

function webSum({ status, detail = '' }: Extract<BoardRow, { target: 'web' }>, t: PublishTranslate): Sum {
  if (status !== 'live') return { sign: 'empty', sum: t('focus.webNone') };
  return { sign: 'out', sum: t('focus.webLive', { url: detail.replace(/^https?:\/\//, '') }) };
}

function storeSum(input: FocusInput, t: PublishTranslate): string {
  const { os, state, build } = input;
  if (input.building) return t('focus.building');
  if (state === 'fail') return t(input.fixing ? 'focus.fixing' : 'focus.failed');
  if (state === 'none') return input.unavailable ? '' : t('focus.none');
  if (state === 'done' && os === 'ios' && build) {
    return t('focus.iosReady', { time: dateTimeInText(build.finished_at || build.updated_at) });
  }
  return buildStanding(input, t, 'pubb.stage.androidLive');
}

function releaseSum(input: FocusInput, t: PublishTranslate, stageText: StageText): Sum {
  if (!hasReachedAppStore(input)) return { sign: 'empty', sum: t('focus.relWait') };
  const newer = rejectedWithNewerBuild(input.release);
  if (newer) return { sign: 'half', sum: t('focus.relRejectedNew', { v: newer.next }) };
  const stage = input.release?.stage;
  if (!stage) return { sign: 'empty', sum: '' };
  if (stage === 'draft')
    return input.release?.liveVersion
      ? { sign: 'half', sum: t('pubb.tab.update') }
      : { sign: 'empty', sum: t('focus.relDraft') };
  if (stage === 'failed') return { sign: 'failed', sum: t('focus.relFailed') };
  return {
    sign: stage === 'rejected' ? 'failed' : stage === 'released' ? 'out' : 'half',
    sum: stageText(stage),
  };
}

function settingsSum({ lock }: PublishExtras, { os }: FocusInput, t: PublishTranslate): Sum {
  if (os !== 'ios' || !lock || lock.usable) return { sign: 'settings', sum: t('focus.settingsSum') };
  return { sign: 'failed', sum: t.word(`pubb.acc.problem.${lock.reason ?? 'removed_from_shared'}`) };
}
