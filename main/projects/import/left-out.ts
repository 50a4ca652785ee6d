import { appText } from '../../settings/language.ts';

const named = 5;

/** The first few of these files, and how many more there are. */
export function someOf(paths: readonly string[]): string {
  const more = paths.length > named ? appText('git.andMore', { n: paths.length - named }) : '';
  return paths.slice(0, named).join(appText('oversize.listSep')) + more;
}

/** Tells of files whose names this computer can't have. */
export const leftOutText = (files: readonly { path: string }[]): string =>
  appText('import.leftOut', { files: someOf(files.map(({ path }) => path)) });
