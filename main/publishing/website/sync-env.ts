import { join } from 'node:path';
import { pathInside } from '../../../common/files/path-inside.ts';
import { parseEnv } from '../../../common/formats/env-text.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { CloudClient } from '../../cloud/client.ts';
import { messageOf } from '../../operations/errors.ts';
import { readForeignFile } from '../../projects/stack/read-foreign-file.ts';

/** The variables that have a value; none when the file is missing. */
async function parseEnvFile(path: string): Promise<Map<string, string>> {
  return new Map([...parseEnv(await readForeignFile(path))].filter(([, value]) => value));
}

/** Gives the cloud the local variables that it lacks, and counts them. What it has stays; a failure stops nothing. */
export async function syncEnvToCloud(
  cloud: Pick<CloudClient, 'getApp' | 'setEnv'>,
  project: Pick<ProjectRecord, 'dir'>,
  appId: string,
  dir = project.dir,
): Promise<number> {
  try {
    const file = await pathInside(project.dir, join(dir, '.env.local'));
    // The cloud connects its databases itself.
    const local = file ? [...(await parseEnvFile(file))].filter(([key]) => !/^DATABASE_URL/i.test(key)) : [];
    if (local.length === 0) return 0;
    const { env } = await cloud.getApp(appId);
    const missing = local.filter(([key]) => !env.some((held) => held.key === key));
    if (missing.length > 0) await cloud.setEnv(appId, Object.fromEntries(missing));
    return missing.length;
  } catch (error) {
    console.warn('[publish] 同步本地环境变量失败(不影响发布)', messageOf(error));
    return 0;
  }
}
