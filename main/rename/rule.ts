import type { RenameEdit } from '../../shared/bridge/areas/release/rename.ts';
import { replaceProductNames } from '../../shared/products/product-names.ts';

export interface Names {
  oldNames: readonly string[];
  newName: string;
}

export interface Rewritten {
  text: string;
  edits: Omit<RenameEdit, 'file'>[];
}

/** Renames the product in one kind of file. Throws when it doesn't understand the text. */
export type RenameRule = (text: string, names: Names) => Rewritten;

/** Keeps count of what a rule changes. */
export function noteEdits() {
  const edits: Rewritten['edits'] = [];
  return {
    edits,
    /** Whether it is a change at all. */
    note(what: RenameEdit['what'], before: string, after: string): boolean {
      if (before !== after) edits.push({ what, before, after });
      return before !== after;
    },
  };
}

export type Edits = ReturnType<typeof noteEdits>;

/** The key of a text that tells why the app asks for a permission. */
export const isPermissionKey = (key: string): boolean => /(UsageDescription|permission)$/i.test(key);

/** The name under the icon is an old one too: after an earlier rename, no store and no record goes by it. */
export const withCurrentName = (names: Names, current?: string | null): Names =>
  current ? { ...names, oldNames: [...names.oldNames, current] } : names;

export const withNewName = (text: string, { oldNames, newName }: Names): string =>
  replaceProductNames(text, oldNames, newName).text;
