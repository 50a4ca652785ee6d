import type { PlaytestProblem, PlaytestResult } from '../../../../shared/bridge/areas/release/play-store.ts';
import type {
  BoardReport,
  CheckResult,
  FixRequest,
} from '../../../../shared/records/publishing/publish-board.ts';
import { isHealthCategory } from '../../../../shared/records/publishing/store-choices.ts';
import { storeRowOf } from '../../../../shared/release/store-rows.ts';
import { type BoardAct, checkFixRequest } from '../../../release/board/board-acts.ts';

/** `block`: Apple will very likely reject the app for it. */
export type PreSubmitIssue = { block: boolean } & (
  | { kind: 'code'; title: string; detail: string; fix?: FixRequest }
  | { kind: 'stale'; n: number }
  | { kind: 'platform'; word: string }
  | { kind: 'medical' }
  | { kind: 'play'; problems: PlaytestProblem[]; fix: FixRequest }
  | { kind: 'playNote'; note: 'ok' | 'late' | 'noPreview' | 'nativeOnly'; pages: number; clicked: number }
);

const preSubmitCheckIds = [
  'ios.loginServices',
  'ios.accountDeletion',
  'ios.tablet',
  'ios.payments',
  'ios.placeholder',
];
const otherPlatformPattern = /android|google\s*play|安卓|play\s*商店|华为应用市场/i;

export interface PreSubmitFacts {
  board?: BoardReport;
  check?: CheckResult;
  category?: string;
  /** All that people read in the store. */
  texts: string;
  /** The medical declaration needs no reminder. */
  declared?: boolean;
}

export function preSubmitIssues({
  board,
  check,
  category,
  texts,
  declared,
}: PreSubmitFacts): PreSubmitIssue[] {
  const issues: PreSubmitIssue[] = (check?.items ?? [])
    .filter(
      ({ id, target, status }) => target === 'ios' && status === 'fail' && preSubmitCheckIds.includes(id),
    )
    .map(({ id, title, detail, severity }) => ({
      kind: 'code',
      block: severity === 'block' || id === 'ios.tablet',
      title,
      detail,
      fix: checkFixRequest(check, id),
    }));
  const ahead = storeRowOf(board, 'ios')?.codeAhead ?? 0;
  if (ahead > 0) issues.push({ kind: 'stale', block: true, n: ahead });
  const word = otherPlatformPattern.exec(texts)?.[0];
  if (word) issues.push({ kind: 'platform', block: true, word });
  if (!declared && isHealthCategory(category)) issues.push({ kind: 'medical', block: false });
  return issues;
}

/** For the agent, whatever the window's language. */
const playtestKindTexts: Record<PlaytestProblem['kind'], string> = {
  crash: '页面报错崩了',
  click: '点按钮后报错',
  error: '页面显示出错 / 加载失败',
  blank: '整页空白',
  loading: '一直在加载',
  api: '后端接口失败',
};

const playtestFixRequest = (problems: readonly PlaytestProblem[], title: string): FixRequest => ({
  id: 'ios.playtest',
  title,
  detail: [
    '交审前澄舟在网页预览里像苹果审核员一样试用了 App(逐页打开、挨个点按钮),发现这些问题:',
    ...problems.map(
      ({ path, kind, detail }) => `- ${path}:${playtestKindTexts[kind]}${detail && `(${detail})`}`,
    ),
  ].join('\n'),
  howTo:
    '逐条找到原因修好(苹果审核员遇到报错、空白、一直加载、功能走不通会按 2.1 拒审)。接口失败先看后端日志;只在网页上才有的问题(原生模块在网页不可用)不用改。只改必要的地方，修完在预览里打开这几页确认不再出问题。',
});

/** No result: the trial didn't end in time. */
export function playtestIssue(result: PlaytestResult | undefined, title: string): PreSubmitIssue {
  const untried = { kind: 'playNote', block: false, pages: 0, clicked: 0 } as const;
  if (!result) return { ...untried, note: 'late' };
  if (result.status === 'skipped') return { ...untried, note: result.reason };
  const { problems, pages, clicked } = result;
  if (problems.length === 0) return { ...untried, note: 'ok', pages, clicked };
  return { kind: 'play', block: true, problems, fix: playtestFixRequest(problems, title) };
}

/** The one remedy that is offered: a fix comes before a build, which would lack it. */
export function preSubmitAct(issues: readonly PreSubmitIssue[]): BoardAct | undefined {
  const [req] = issues.flatMap((issue) => ('fix' in issue && issue.fix) || []);
  if (req) return { kind: 'fix', req };
  return issues.some(({ kind }) => kind === 'stale') ? { kind: 'build', target: 'ios' } : undefined;
}
