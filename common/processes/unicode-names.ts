import { runProgram } from './run-program.ts';

type Env = NodeJS.ProcessEnv;

const localeOf = (env: Env) => env.LC_ALL || env.LC_MESSAGES || env.LANG;

/**
 * For a browser of ours. Without a Unicode locale it can open no file whose name has other than English letters; this
 * one is always there, and `LANGUAGE` keeps the person's language.
 */
export const withUnicodeNames = (env: Env): Env => ({
  ...env,
  LC_ALL: 'C.UTF-8',
  LANGUAGE: env.LANGUAGE || localeOf(env),
});

/**
 * For a program of the person's, which also writes dates and numbers by its locale: theirs, if need be the Unicode one
 * of their language. Only the system knows which are installed.
 */
export async function withOwnLocale(env: Env): Promise<Env> {
  if (process.platform !== 'linux') return env;
  const language = localeOf(env)?.replace(/[.@].*/, '');
  for (const one of [env, { ...env, LC_ALL: `${language}.UTF-8` }]) {
    const asked = await runProgram('locale', ['charmap'], { env: one }).catch(() => undefined);
    if (asked && /^UTF-8$/m.test(asked.output)) return one;
  }
  return withUnicodeNames(env);
}
