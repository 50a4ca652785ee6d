import type { Translate } from '../../../shared/messages/translate.ts';
import type { StorePlatform } from '../../../shared/records/product-code.ts';
import type { CloudBuild } from '../../../shared/records/publishing/cloud-app.ts';
import type { FixRequest } from '../../../shared/records/publishing/publish-board.ts';
import { cloudTexts, releaseErrorPatterns } from '../../../shared/text/cloud-texts.ts';
import { cutText } from '../../../shared/text/cut-text.ts';
import { looksFriendlyText } from '../../ui/errors/plain-words.ts';

export type FailedBuild = Pick<
  CloudBuild,
  'id' | 'error' | 'failure_summary' | 'failure_plain' | 'failure_fix_hint'
>;

/** A build that failed on this computer, before anything was sent. */
export interface PreflightFailure {
  target: StorePlatform;
  message: string;
  detail: string;
  /** In the trial that follows a fix of the agent. */
  afterFix?: boolean;
}

const technicalHint =
  /[\w-]\/[\w./-]|\.(?:pro|gradle|properties|ya?ml|json|kts|txt|xml|plist)\b|-dontwarn|org\.gradle|\w=\S|signingConfigs|environment: sdk/;

/** The first step of an iPhone's build, which makes its project. */
const prebuildPhase = /Prebuild build phase/i;

const platformFixNote =
  '这是苹果 / 谷歌账号、签名、证书、能力或网络这类问题,不是代码问题;平台打包前会自动给 App 开需要的能力、重新出描述文件。不要为了让包打过去删掉或停用任何功能(比如通过 Apple 登录、推送),也不要改依赖绕开;代码里确实没有要改的就直接说明,让用户点「重新打包」。';

export const rawFailure = (build: FailedBuild): string => build.failure_summary || build.error || '';

export const failureText = (build: FailedBuild): string =>
  [build.failure_summary, build.error, build.failure_plain].join('\n');

/** The line of a log that says most. */
export function firstErrorLine(log: string | undefined): string | undefined {
  const lines = (log ?? '')
    .split('\n')
    .map((line) => line.replace(/^[\s>*-]+/, '').trim())
    .filter(Boolean);
  const line =
    lines.find((one) => /error|failed|exception|cannot|could not|失败|错误/i.test(one)) ?? lines[0];
  return line && line.length > 160 ? `${cutText(line, 157)}…` : line;
}

export const missingModuleName = (log: string): string | undefined =>
  /Unable to resolve module (\S+)/.exec(log)?.[1] ?? /Cannot find module '([^']+)'/.exec(log)?.[1];

/** Accounts, signing, quotas or the network: no change of the code would help. */
export const isAccountFailure = (build: FailedBuild): boolean =>
  [cloudTexts.buildAccount, cloudTexts.buildOutage].some((pattern) => pattern.test(failureText(build)));

export type FixRefusal = 'agreement' | 'notCode' | 'stale';

/** Why the agent is not to be asked about this failure. */
export function fixRefusal(build: FailedBuild, codeSince = 0): FixRefusal | undefined {
  if (releaseErrorPatterns.newAgreement.test(failureText(build))) return 'agreement';
  if (isAccountFailure(build)) return 'notCode';
  return codeSince > 0 ? 'stale' : undefined;
}

const plainReason = (build: FailedBuild) => build.failure_plain || firstErrorLine(rawFailure(build)) || '';

export const failureReason = (build: FailedBuild): string => cutText(plainReason(build), 300);

export const buildFailedTitle = (
  target: StorePlatform,
  t: Translate<'pubb.buildFailedTitle' | `pubb.row.${StorePlatform}`>,
): string => t('pubb.buildFailedTitle', { target: t(`pubb.row.${target}`) });

export function buildFixRequest(build: FailedBuild, target: StorePlatform, title: string): FixRequest {
  const detail = [...new Set([plainReason(build), rawFailure(build)])].filter(Boolean).join('\n\n');
  const howTo = build.failure_fix_hint || (isAccountFailure(build) ? platformFixNote : undefined);
  return { id: `build-${target}`, title, detail, ...(howTo && { howTo }), buildId: build.id };
}

type ExplainingKey = `pubb.${'fail.prebuild' | 'fail.prebuildHint' | 'failUnknown' | 'fixHintTova'}`;

/**
 * What happened and what helps, for someone who reads no logs; nothing when the build tells nothing.
 * `offersFix`: the button that such a hint leads to is there. `otherwise` tells what the log's own words don't.
 */
export function explainFailure(
  build: FailedBuild,
  t: Translate<ExplainingKey>,
  offersFix: boolean,
  otherwise = t('pubb.failUnknown'),
): { reason: string; hint?: string } | undefined {
  const raw = rawFailure(build);
  const isPrebuild = !build.failure_plain && prebuildPhase.test(raw);
  const line = firstErrorLine(raw);
  const guessed = line && (looksFriendlyText(line) ? line : otherwise);
  const reason = build.failure_plain || (isPrebuild ? t('pubb.fail.prebuild') : guessed);
  if (!reason) return undefined;
  const hint = build.failure_fix_hint || (isPrebuild ? t('pubb.fail.prebuildHint') : undefined);
  if (!hint || !technicalHint.test(hint)) return { reason, hint };
  return { reason, hint: offersFix ? t('pubb.fixHintTova') : undefined };
}
