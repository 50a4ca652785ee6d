import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { replaceFile } from '../../common/files/writing/replace-file.ts';
import type { ProductBrief } from '../../shared/records/product-brief.ts';

const briefPath = (projectDir: string) => join(projectDir, '.velmora', 'brief.json');

/** A file that can't be understood counts as none. */
export async function readBrief(projectDir: string): Promise<ProductBrief | undefined> {
  const brief = await readFile(briefPath(projectDir), 'utf8')
    .then(JSON.parse)
    .catch(() => undefined);
  return typeof brief?.status === 'string' ? brief : undefined;
}

export async function writeBrief<Brief extends ProductBrief>(
  projectDir: string,
  brief: Brief,
): Promise<Brief> {
  await replaceFile(briefPath(projectDir), `${JSON.stringify(brief, null, 2)}\n`);
  return brief;
}

/** The project needs no brief. */
export const skipBrief = (projectDir: string): Promise<ProductBrief> =>
  writeBrief(projectDir, { status: 'skipped', updatedAt: new Date().toISOString() });

export const startBriefIntake = (projectDir: string): Promise<ProductBrief> =>
  writeBrief(projectDir, { status: 'asking', updatedAt: new Date().toISOString() });

export const isBeingAgreed = (brief: ProductBrief | undefined): boolean =>
  brief?.status === 'asking' || brief?.status === 'draft';

/** Why nothing may be built yet, told to the model; nothing once the person has agreed. */
export function briefGate(brief: ProductBrief | undefined): string | undefined {
  if (brief && !isBeingAgreed(brief)) return undefined;
  return '产品简报还没确认,不能改文件 / 装依赖 / 起预览。先 ask_user 问清楚,save_brief(status=draft)等用户确认;用户认可后 save_brief(status=confirmed)再动手。';
}
