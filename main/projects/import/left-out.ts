import { saidFiles, wordsOf } from '../../agent/conversation/notes.ts';
import { appText } from '../../settings/language.ts';

/** Tells of files whose names this computer can't have. */
export const leftOutText = (files: readonly { path: string }[]): string =>
  appText('import.leftOut', { files: wordsOf(saidFiles(files.map(({ path }) => path))) });
