import { join, relative, resolve, sep } from 'node:path';
import { makeTranslator } from '../../../shared/messages/translate.ts';
import type { AppCode } from '../../projects/stack/app-files.ts';
import type { CheckInput } from './check-input.ts';
import { type CheckTranslate, checkMessages } from './check-messages.ts';
import type { CodeFile } from './code/walk-code-files.ts';

/** What all checks of one run share. */
export interface CheckContext extends CheckInput, Omit<AppCode, 'stack'> {
  tr: CheckTranslate;
  codeCache?: Promise<CodeFile[]>;
  siblingCache?: Promise<CodeFile[]>;
}

export const checkContext = (input: CheckInput): CheckContext => ({
  ...input,
  root: resolve(input.dir, input.appRoot ?? '.'),
  tr: makeTranslator(checkMessages, input.locale ?? 'zh'),
  broken: new Set(),
});

/** As the person and the agent know a file: from the project folder. */
export const displayPath = ({ dir, root }: CheckContext, path: string): string =>
  relative(dir, join(root, path)).replaceAll(sep, '/');
