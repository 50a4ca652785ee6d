import { countdown } from '../../../common/waiting/countdown.ts';
import { sleep as realSleep, type Sleep } from '../../../common/waiting/sleep.ts';
import { cloud as contract } from '../../../shared/bridge/areas/cloud.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { CloudAppDetail } from '../../../shared/records/publishing/cloud-app.ts';
import { AppError, CloudError, messageOf } from '../../operations/errors.ts';
import type { DbPushResult } from '../../projects/running/db-push.ts';
import { upsertEnvLocal } from '../../projects/running/env-local.ts';
import { serverDir } from '../../projects/running/server-env.ts';
import type { CloudValues } from '../endpoints/apps.ts';
import { withLocalFacts } from './local-facts.ts';
import type { CloudAppOperations } from './operations.ts';

const restorePollMs = 5_000;
const restorePatienceMs = 15 * 60_000;

export interface DatabaseParts extends CloudAppOperations {
  isLoggedIn(): boolean;
  /** Gives the database the project's tables. */
  pushSchema(project: ProjectRecord): Promise<DbPushResult>;
  /** The agent has got its database. */
  enabled(project: ProjectRecord): void;
  now?: () => number;
  sleep?: Sleep;
}

export function registerDatabaseOperations(parts: DatabaseParts): void {
  const { handle, cloud } = parts;
  handle(contract.cloudDbCreate, (_page, projectId) => connect(parts, projectId, cloud.createDb));
  handle(contract.cloudDbSync, (_page, projectId) => connect(parts, projectId, cloud.dbCredentials));
  handle(contract.cloudDbRestore, (_page, projectId) =>
    connect(parts, projectId, (appId) => restore(parts, appId)),
  );
}

/** For the agent's tool: the model reads the answer, and why it failed. */
export async function enableDatabase(parts: DatabaseParts, project: ProjectRecord): Promise<string> {
  const { cloud } = parts;
  if (!parts.isLoggedIn())
    throw new Error('还没登录云端,开不了数据库。请用户先点左下角「登录」,登录后再让我继续。');
  try {
    await connect(parts, project.id, (appId) =>
      cloud.createDb(appId).catch((error: unknown) => {
        if (error instanceof CloudError && error.status === 409) return cloud.dbCredentials(appId);
        throw error;
      }),
    );
    parts.enabled(project);
    return '数据库已开通,连接串已写入 .env.local(预览和线上用同一个库)。接下来在 src/db/schema.ts(App 模式是 server/ 下)写表结构,然后 run_command: pnpm db:push。';
  } catch (error) {
    throw new Error(
      `开库失败:${messageOf(error)}。告诉用户这个原因;可以让用户到「管理」面板的「数据库」页手动开通。`,
    );
  }
}

/** Lets the project on this computer use its app's database. */
async function connect(
  parts: DatabaseParts,
  projectId: string,
  credentialsOf: (appId: string) => Promise<CloudValues>,
): Promise<CloudAppDetail> {
  const { project, detail } = await parts.ensureCloudApp(projectId);
  const { values } = await credentialsOf(detail.app.id);
  await upsertEnvLocal(serverDir(project), values);
  const { ok, output } = await parts.pushSchema(project);
  const connected = await withLocalFacts(parts, project, await parts.cloud.getApp(detail.app.id));
  // A driver that fails may print the address with its password.
  const schemaError = Object.values(values).reduce((text, value) => text.replaceAll(value, '***'), output);
  return {
    ...connected,
    local: { ...connected.local, database: true, schemaSynced: ok, ...(!ok && { schemaError }) },
  };
}

async function restore({ cloud, now, sleep = realSleep }: DatabaseParts, appId: string) {
  await cloud.restoreDb(appId);
  const isOver = countdown(restorePatienceMs, now);
  let status = 'restoring';
  while (status === 'restoring' && !isOver()) {
    await sleep(restorePollMs);
    // The cloud goes on whether we hear of it or not.
    const detail = await cloud.getApp(appId).catch(() => undefined);
    if (detail) status = detail.database?.status ?? 'failed';
  }
  if (status !== 'active')
    throw new AppError(status === 'restoring' ? 'db.restoreTimeout' : 'db.restoreFailed');
  return cloud.dbCredentials(appId);
}
