import { realpath } from 'node:fs/promises';
import { parse, relative, resolve, sep } from 'node:path';
import { fitFileName } from '../../../common/files/names/fit-file-name.ts';
import { realPathOf } from '../../../common/files/path-inside.ts';
import { cutText } from '../../../shared/text/cut-text.ts';
import type { DocToolContext } from '../doc-tool-context.ts';
import { mayWrite } from './guards.ts';
import { withExtension } from './write-doc-output.ts';

/** Without its extension, and fit for a file on any system. */
const plainName = (name: string) =>
  cutText(parse(name.replace(/[\\/:*?"<>|\p{Cc}]/gu, '')).name.replace(/^[. ]+/, ''), 50);

/** Where the edited `source` (a real path) is written, relative to the project. Only `overwrite` replaces it. */
export async function editTarget(
  context: Pick<DocToolContext, 'root' | 'attachedAs'>,
  source: string,
  saveAs?: string,
  overwrite?: boolean,
): Promise<string> {
  const root = await realpath(context.root);
  const inProject = (path: string) => relative(root, path).replaceAll(sep, '/');
  if (overwrite) {
    // An attached file can't be opened from the chat, so a changed one has to lie elsewhere.
    if (!mayWrite(root, source)) throw new Error('这个文件不在项目文件夹里,不能覆盖,请另存为新文件。');
    return inProject(source);
  }
  const { dir, base, name, ext } = parse(source);
  if (saveAs) {
    const named = await realPathOf(resolve(root, withExtension(saveAs, ext.slice(1).toLowerCase())));
    if (named !== source) return saveAs;
  }
  const known = plainName(context.attachedAs?.(source) ?? '') || name;
  const copy = fitFileName(known, `-修改版${ext}`);
  // A copy's own copy, cut to fit, may come out as the very same name.
  const target = copy === base ? fitFileName(known, `-修改版2${ext}`) : copy;
  return `${mayWrite(root, dir) ? inProject(dir) : 'docs'}/${target}`;
}
