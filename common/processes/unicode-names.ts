/** Started without a locale, as by a service, a browser could open no file whose name has other than English letters. */
export function withUnicodeNames(env: NodeJS.ProcessEnv): NodeJS.ProcessEnv {
  const locale = env.LC_ALL || env.LC_CTYPE || env.LANG || 'C';
  return ['C', 'POSIX'].includes(locale) ? { ...env, LC_ALL: 'C.UTF-8' } : env;
}
