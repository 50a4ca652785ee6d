import type { ProjectRecord } from '../../../../shared/records/project.ts';
import type { CloudBuild } from '../../../../shared/records/publishing/cloud-app.ts';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { velmora } from '../../../ui/bridge.ts';
import { friendlyError } from '../../../ui/errors/friendly-error.ts';
import { currentT } from '../../../ui/language/locale.ts';
import { confirm } from '../../../ui/modal/confirm.tsx';
import { makeStore, patch, useStore } from '../../../ui/store.ts';
import { openLogin } from '../../state/dialogs.ts';
import { isSignedIn, session } from '../../state/session.ts';

/** An app's Android builds, as far as the preview tells of them. */
export interface BuildInfo {
  /** This computer is still packing or uploading. */
  local?: boolean;
  cloud?: CloudBuild;
  /** The newest that can be installed. */
  apk?: CloudBuild;
  /** The build that the person has looked at. */
  seen?: string;
}

const buildInfo = makeStore<Readonly<Record<string, BuildInfo | undefined>>>({});
const nothing: BuildInfo = {};

export const useBuildInfo = (projectId: string): BuildInfo =>
  useStore(buildInfo, (all) => all[projectId] ?? nothing);

export const changeBuildInfo = (projectId: string, fields: BuildInfo): void =>
  patch(buildInfo, { [projectId]: { ...buildInfo.get()[projectId], ...fields } });

export const isInstallable = ({ profile, kind, status, artifact_url }: CloudBuild): boolean =>
  profile === 'preview' && kind !== 'update' && status === 'ready' && Boolean(artifact_url);

export async function loadTestBuilds(projectId: string): Promise<void> {
  const all = await velmora.buildList(projectId).catch(() => undefined); // the chip keeps what it knows
  if (!all) return;
  const builds = all
    .filter(({ platform }) => platform === 'android')
    .sort((a, b) => b.created_at.localeCompare(a.created_at));
  changeBuildInfo(projectId, { cloud: builds[0], apk: builds.find(isInstallable) });
}

export async function startAndroidTestBuild({ id }: ProjectRecord): Promise<void> {
  if (!isSignedIn(session.get())) return openLogin();
  const t = currentT(workspaceMessages);
  const title = t('testBuild.confirmTitle');
  try {
    if (await velmora.projectPristine(id)) {
      await confirm({ title, body: t('testBuild.pristine'), ok: t('common.ok'), okOnly: true });
      return;
    }
    const body = t(
      buildInfo.get()[id]?.apk?.fingerprint ? 'preview.buildConfirmHot' : 'testBuild.confirmBody',
    );
    if (!(await confirm({ title, body, ok: t('testBuild.ok') }))) return;
    changeBuildInfo(id, { cloud: await velmora.buildStart(id, 'android', 'preview', false) });
  } catch (failure) {
    await confirm({
      title: t('testBuild.startFailed'),
      body: friendlyError(failure),
      ok: t('common.ok'),
      okOnly: true,
    });
  }
}
