/**
 * For a browser of ours. Without a Unicode locale it can open no file whose name has other than English letters; this
 * one is always there, and `LANGUAGE` keeps the person's language.
 */
export const withUnicodeNames = (env: NodeJS.ProcessEnv): NodeJS.ProcessEnv => ({
  ...env,
  LC_ALL: 'C.UTF-8',
  LANGUAGE: env.LANGUAGE || env.LC_ALL || env.LC_MESSAGES || env.LANG,
});
