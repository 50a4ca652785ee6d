const source = /\.(tsx?|jsx?|mjs)$/i;
const notTheProducts = /(^|\/)(node_modules|\.next|dist|build|\.expo|scripts|kits)\//;
const testOrSetting = /\.test\.tsx?$|\.config\.[cm]?[jt]s$/;
const dictionary = /(^|\/)(i18n|locales?|dictionary|dictionaries|messages)[/.]/;

/** Dictionaries, declarations, schemas and lock files are lists: as long as they need to be. */
export const isListLike = (path: string): boolean =>
  dictionary.test(path) || /\.d\.ts$|(^|\/)schema\.ts$/.test(path) || /lock/i.test(path);

/** The files that the hygiene gate and the code review look at. */
export const checkableFiles = (paths: readonly string[]): string[] =>
  paths.filter(
    (path) =>
      source.test(path) && !notTheProducts.test(path) && !testOrSetting.test(path) && !isListLike(path),
  );
