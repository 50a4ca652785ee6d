import { appText } from '../../settings/language.ts';

const named = 5;

/** Tells of files whose names this computer can't have. */
export function leftOutText(files: readonly { path: string }[]): string {
  const paths = files.slice(0, named).map(({ path }) => path);
  const more = files.length > named ? appText('git.andMore', { n: files.length - named }) : '';
  return appText('import.leftOut', { files: paths.join(appText('oversize.listSep')) + more });
}
