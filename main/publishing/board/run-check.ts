import type { PublishSource, StorePlatform } from '../../../shared/records/product-code.ts';
import type { CheckItem, CheckResult } from '../../../shared/records/publishing/publish-board.ts';
import type { PlayRecord } from '../../cloud/endpoints/publish-client.ts';
import { remoteRef } from '../../git/branches/names.ts';
import { cloudVariables } from '../../projects/running/server-env.ts';
import { currentLocale } from '../../settings/language.ts';
import type { CheckInput, CheckStack } from '../checks/check-input.ts';
import { publishText } from '../errors.ts';
import { type PublishTarget, resolvePublishTarget } from '../publish-target.ts';
import { syncPublishRepo } from '../repository/sync-publish-repo.ts';
import { readPublishState, writePublishState } from '../state/publish-state.ts';
import { knownName } from '../state/store-names.ts';
import { checkStamp } from './check-stamp.ts';
import { defaultIconItems } from './default-icon.ts';
import { onlineFacts } from './online-facts.ts';
import type { PublishingParts } from './parts.ts';

/** For an app that was made here Tova sees to these itself. */
const notForOwnApps = ['common.env', 'common.privacyPolicy'];

/** Checks a product as the stores would. With `reuse` the last result does, as long as nothing has changed. */
export async function runCheck(
  parts: PublishingParts,
  projectId: string,
  reuse: boolean,
): Promise<CheckResult> {
  const { project, source } = await upToDate(parts, projectId, reuse);
  const { accountsManaged, check: last, ...state } = await readPublishState(project);
  const { targets } = source;
  const nameIn = (platform: StorePlatform) =>
    targets.includes(platform) ? knownName(parts, { project, source }, platform) : undefined;
  const [applicationId, bundleId] = await Promise.all([nameIn('android'), nameIn('ios')]);
  const online = await onlineFacts(parts, { project, source }, applicationId);
  const { play, iosLiveVersion, privacyUrl = state.privacyUrl, variables = [] } = online;
  const local = await cloudVariables(project);
  const known = play?.reason ? undefined : play;
  const input: CheckInput = {
    dir: project.dir,
    appRoot: source.appRoot === '.' ? undefined : source.appRoot,
    stack: checkStack(source),
    targets,
    identifiers: { applicationId, bundleId, privacyPolicyUrl: privacyUrl },
    previous: {
      applicationId: known?.package,
      versionCode: known?.version_code ?? undefined,
      iosLiveVersion,
    },
    // What lies here goes up with the next upload.
    variables: [...new Set([...local.keys(), ...variables])].sort(),
    locale: currentLocale(),
    accountsManaged,
  };
  const stamp = await checkStamp(parts.git, project.dir, [parts.version, input, play]);
  if (reuse && stamp && last?.stamp === stamp) return last;

  const { runChecks } = await import('../checks/run-checks.ts');
  const found = await runChecks(input);
  const told = found.map((item) => withPlayVersion(item, play, applicationId));
  const items = source.tova
    ? [
        ...(await defaultIconItems(project.dir, targets, parts.templateRoot)),
        ...told.filter(({ id }) => !notForOwnApps.includes(id)),
      ]
    : told;
  const check = { at: new Date().toISOString(), ...(stamp && { stamp }), items };
  await writePublishState(project, (state) => ({ ...state, check }));
  return check;
}

/** A repository that can't be reached leaves the code as it is here. */
async function upToDate(parts: PublishingParts, projectId: string, reuse: boolean): Promise<PublishTarget> {
  const target = await resolvePublishTarget(parts.projects, projectId);
  const { project, source } = target;
  if (source.tova || !project.git || parts.isBusy(projectId)) return target;
  if (reuse) {
    const range = { from: 'HEAD', to: remoteRef(project.git.branch) };
    if ((await parts.git.commitsTouching(project.dir, range, ['.']))?.length === 0) return target;
  }
  const { status } = await syncPublishRepo(parts, project);
  return status === 'updated' ? resolvePublishTarget(parts.projects, projectId) : target;
}

function checkStack({ origin, stack, webFramework = 'static' }: PublishSource): CheckStack {
  if (origin === 'url') return 'expo';
  return stack === 'web' ? `web-${webFramework}` : stack;
}

/** Tells what the version code was compared with, or why it was compared with nothing. */
function withPlayVersion(item: CheckItem, play: PlayRecord | undefined, applicationId?: string): CheckItem {
  if (item.id !== 'android.versionCode' || item.target !== 'android') return item;
  const adding = (sentence: string) => ({ ...item, detail: `${item.detail} ${sentence}` });
  if (!play?.reason && typeof play?.version_code === 'number') {
    return adding(publishText('pubc.prevFound', { code: play.version_code }));
  }
  // Any app of the store may be this one.
  if (!applicationId)
    return { ...adding(publishText('pubc.prevNameless')), severity: 'info', status: 'skip' };
  if (item.status === 'pass') return item;
  const why = publishText(`pubc.prevWhy.${play ? (play.reason ?? 'no_app') : 'offline'}`);
  return adding(publishText('pubc.prevNone', { why }));
}
