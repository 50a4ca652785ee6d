import { realpath } from 'node:fs/promises';
import { basename, relative, sep } from 'node:path';
import { fileNameBytes } from '../../../common/files/names/fit-file-name.ts';
import { pathExists } from '../../../common/files/walk-files.ts';
import { replaceFile } from '../../../common/files/writing/replace-file.ts';
import type { DocToolContext } from '../doc-tool-context.ts';
import { resolveWritablePath } from './guards.ts';

export const withExtension = (path: string, ext: string): string =>
  path.toLowerCase().endsWith(`.${ext}`) ? path : `${path}.${ext}`;

/** Writes a finished document into the project, tells the chat, and answers what the model reads. */
export async function writeDocOutput(
  context: Pick<DocToolContext, 'root' | 'onFile' | 'seen'>,
  path: string,
  ext: string,
  bytes: Uint8Array,
  suffix = '',
): Promise<string> {
  const file = await resolveWritablePath(context, withExtension(path, ext));
  if (Buffer.byteLength(basename(file)) > fileNameBytes && !(await pathExists(file)))
    throw new Error(`文件名太长(最多 ${fileNameBytes} 字节,一个汉字 3 字节),请换个短一点的。`);
  const shown = relative(await realpath(context.root), file).replaceAll(sep, '/');
  if (await context.seen?.isUnread(file))
    throw new Error(
      `${shown} 刚刚被别人保存过(可能是用户),没有覆盖。先用 read_document 看最新内容,或者换个文件名。`,
    );
  await replaceFile(file, bytes);
  await context.seen?.add(file);
  context.onFile?.(shown);
  const size = Math.max(1, Math.round(bytes.length / 1024));
  return `已生成 \`${shown}\`(${size} KB)${suffix}。对话里会自动出这个文件的卡片(打开 / 在文件夹中显示 / 复制文件),回复时用反引号写出路径即可;用户要放桌面就再用 save_to_desktop 复制一份过去。`;
}
