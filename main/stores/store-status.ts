import { sideOf } from '../../shared/products/products.ts';
import { storePlatforms } from '../../shared/products/store-platforms.ts';
import type { ProjectRecord } from '../../shared/records/project.ts';
import type { AppStoreState } from '../../shared/records/publishing/app-store-release.ts';
import type { ReleaseWorkflow } from '../../shared/records/publishing/release-workflow.ts';
import type { AwaitedSubmission } from '../../shared/records/publishing/submission.ts';
import { formatZhDateTime } from '../cloud/apps/release-status.ts';
import type { CloudClient } from '../cloud/client.ts';
import type { AutoSubmitWatcher } from './submissions/watchers/auto-submit-watcher.ts';

export interface StoreStatusParts {
  cloud: Pick<CloudClient, 'releaseWorkflow' | 'appStoreState'>;
  autoSubmits: Pick<AutoSubmitWatcher, 'get'>;
}

/** What the model is told of a product's way through the stores. */
export async function storeStatus(
  { cloud, autoSubmits }: StoreStatusParts,
  project: ProjectRecord,
  appId: string,
): Promise<string[]> {
  const waiting = storePlatforms.flatMap((os) => autoSubmits.get(project.id, os) ?? []);
  const isApp = sideOf(project) === 'app';
  const unknown = () => undefined;
  const [google, apple] = await Promise.all([
    isApp ? cloud.releaseWorkflow(appId).catch(unknown) : undefined,
    isApp ? cloud.appStoreState(appId).catch(unknown) : undefined,
  ]);
  const workflow = google?.workflow;
  return [
    ...waiting.map(waitingLine),
    ...(apple ? appStoreLines(apple.appstore) : []),
    ...(workflow ? googlePlayLines(workflow) : []),
  ];
}

/** The closed test is the way to production, and over with it. */
function googlePlayLines(workflow: ReleaseWorkflow): string[] {
  if (workflow.fullyReleased) return ['Google Play:正式版已上架,用户可以下载'];
  return workflow.testersApplied || workflow.draft.testers.length > 0 ? closedTestDigest(workflow) : [];
}

/** Nothing is sent by itself after a failure, or while the store lacks the app. */
function waitingLine({ track, blocked, error }: AwaitedSubmission): string {
  if (error) return `自动提交到 ${track} 轨道没成功,不会自动重试:${error}`;
  if (blocked) return `提交到 ${track} 轨道停住了,商店里还没有这个 App:${blocked.message}`;
  return `自动提交待办:商店包打完后会自动提交到 ${track} 轨道`;
}

const stageWords: Partial<Record<AppStoreState['stage'], string>> = {
  preparing: '正在提交审核',
  failed: '提交审核没成功',
  submitted: '已提交,等苹果审核',
  in_review: '苹果正在审核',
  rejected: '苹果审核没通过',
  approved: '审核通过,等用户点「确认上架」',
  releasing: '正在上架',
  released: '已上架,用户可以下载',
};

/** A submission to TestFlight tells nothing of the review, nor of what people can get. */
export function appStoreLines({
  stage,
  versionString: version,
  liveVersion: live,
  error,
  update,
  build,
}: Pick<AppStoreState, 'stage' | 'versionString' | 'liveVersion' | 'error' | 'update' | 'build'>): string[] {
  const words = stageWords[stage];
  const next = stage === 'draft' && live ? build?.version : update?.version;
  const facts = [
    words && `${version ? `版本 ${version} ` : ''}${words}`,
    live && stage !== 'released' && `用户现在下载到的是版本 ${live}`,
    next && `新版本 ${next} 已打好,还没提交审核`,
    stage === 'failed' && error && `错误:${error}`,
  ].filter(Boolean);
  return facts.length > 0 ? [`App Store:${facts.join(' · ')}`] : [];
}

type ClosedTest = Partial<
  Pick<ReleaseWorkflow, 'requirements' | 'closedTest' | 'testersApplied' | 'testersReview'>
> & {
  draft: { testers: string[] };
};

export function closedTestDigest({
  requirements,
  closedTest,
  draft,
  testersApplied,
  testersReview,
}: ClosedTest): string[] {
  const testers = requirements?.testers ?? closedTest?.requiredTesters ?? 12;
  const days = requirements?.days ?? closedTest?.requiredDays ?? 14;
  const assumed = requirements?.source === 'default' ? '(Google 通用规则,本账号还没读到确切要求)' : '';
  return [
    'Google Play 封闭测试(要正式上架,Google 要求先跑封闭测试):',
    `- 门槛:${testers} 人 · 连续 ${days} 天${assumed}`,
    `- 测试名单:${draft.testers.length} 个邮箱${testersApplied ? ',已同步到 Play' : ',还没同步到 Play'}`,
    joinedLine(requirements),
    testersReview && reviewLine(testersReview),
    closedTest?.startedAt &&
      `- 测试开始:${formatZhDateTime(closedTest.startedAt)},已 ${closedTest.daysElapsed ?? 0} 天`,
    closedTest?.storeDevices && `- 从 Play 商店装了并打开过的设备:${closedTest.storeDevices} 台(澄舟统计)`,
    requirements?.productionAccess && '- 正式版发布权限:Google 已授予',
    '- 加入方式:名单里的 Google 账号要打开加入链接、点「成为测试人员」才算加入,只在名单里不算;名单每次更改都会自动提交 Google 审核,通过后(一般几小时内)新加的邮箱才能加入。',
  ].filter((line): line is string => typeof line === 'string' && line !== '');
}

function joinedLine(requirements: ClosedTest['requirements']): string {
  if (typeof requirements?.optedInTesters !== 'number')
    return '- Google 认定的已加入人数:还没读到(澄舟每天自动去 Play 管理中心读一次,读到后这里会有数字)';
  const read = requirements.checkedAt ? formatZhDateTime(requirements.checkedAt) : '未知时间';
  return `- Google 认定的已加入人数:${requirements.optedInTesters} 人(Play 管理中心原文,读取于 ${read};每天自动读一次)`;
}

function reviewLine({ state, since, liveAt }: NonNullable<ClosedTest['testersReview']>): string {
  switch (state) {
    case 'review':
      return `- 名单最近一次更改:Google 审核中(${since ? formatZhDateTime(since) : '时间未知'} 提交),通过前新加的邮箱打开加入链接会提示不在测试名单里;澄舟每 2 小时查一次,生效后会提示用户`;
    case 'pending':
      return '- 名单最近一次更改:还没提交 Google 审核(发布概览里还有别的待审更改,需要账号持有人处理)';
    case 'live':
      return `- 名单最近一次更改:已生效${liveAt ? `(${formatZhDateTime(liveAt)})` : ''},名单里的人现在都能加入`;
  }
}
