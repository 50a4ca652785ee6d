import type { ProjectRecord } from '../../../shared/records/project.ts';
import { deletedVariables, noteTold, untoldNames } from '../../cloud/apps/seen-variables.ts';
import { messageOf } from '../../operations/errors.ts';
import { cloudVariables } from '../../projects/running/server-env.ts';
import type { PublishingParts } from '../board/parts.ts';

export type SendingParts = Pick<PublishingParts, 'cloud' | 'git' | 'settings'>;

/**
 * Gives the cloud the local variables that it never had or wasn't told of when they changed, and counts them. What else
 * it has stays; a failure stops nothing.
 */
export async function syncEnvToCloud(
  { cloud, git, settings }: SendingParts,
  project: ProjectRecord,
  appId: string,
): Promise<number> {
  try {
    const local = await cloudVariables(project, await git.listWorkdirFiles(project.dir));
    if (local.size === 0) return 0;
    const [{ env }, ties] = await Promise.all([cloud.getApp(appId), settings.read(project)]);
    const managed = env.filter((variable) => variable.managed).map(({ key }) => key);
    const there = env.map(({ key }) => key);
    const untold = untoldNames(ties, env);
    const told = there.filter((name) => !untold.includes(name));
    const deleted = deletedVariables(ties, appId, there);
    for (const name of [...managed, ...told, ...deleted]) local.delete(name);
    if (local.size > 0) await cloud.setEnv(appId, Object.fromEntries(local));
    await noteTold(settings, project, appId, [...there, ...local.keys()], ties);
    return local.size;
  } catch (error) {
    console.warn('[publish] 同步本地环境变量失败(不影响发布)', messageOf(error));
    return 0;
  }
}
