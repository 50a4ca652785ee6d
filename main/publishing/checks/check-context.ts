import { resolve } from 'node:path';
import { makeTranslator } from '../../../shared/messages/translate.ts';
import type { CheckInput } from './check-input.ts';
import { type CheckTranslate, checkMessages } from './check-messages.ts';
import type { CodeFile } from './code/walk-code-files.ts';

/** What all checks of one run share. */
export interface CheckContext extends CheckInput {
  /** The app's folder. */
  root: string;
  tr: CheckTranslate;
  codeCache?: Promise<CodeFile[]>;
  siblingCache?: Promise<CodeFile[]>;
  /** Manifests that are there but can't be read. They count as absent, and the run says so. */
  broken: Set<string>;
}

export const checkContext = (input: CheckInput): CheckContext => ({
  ...input,
  root: resolve(input.dir, input.appRoot ?? '.'),
  tr: makeTranslator(checkMessages, input.locale ?? 'zh'),
  broken: new Set(),
});
