import { delimiter, dirname, join } from 'node:path';

export const pnpmBin = join(
  import.meta.dirname,
  `../../../node_modules/@pnpm/exe.${process.platform}-${process.arch}`,
  process.platform === 'win32' ? 'pnpm.exe' : 'pnpm',
);

const system = /^(TMPDIR|TEMP|TMP|TZ|LANG|SystemRoot|windir|ComSpec|PATHEXT)$/i;
const registryAccess =
  /^(HOME|USERPROFILE|(LOCAL)?APPDATA|XDG_(CONFIG|CACHE|DATA)_HOME|(HTTPS?|NO)_PROXY|p?npm_config_registry|NODE_EXTRA_CA_CERTS|SSL_CERT_(FILE|DIR))$/i;

const ours = (names: RegExp) =>
  Object.fromEntries(Object.entries(process.env).filter(([name]) => names.test(name)));

/** What any program needs to run. The cloud's own variables, such as its model key, are never passed on. */
export function systemEnvironment(): NodeJS.ProcessEnv {
  return {
    ...ours(system),
    PATH: [dirname(process.execPath), dirname(pnpmBin), process.env.PATH].join(delimiter),
    CI: '1',
    NEXT_TELEMETRY_DISABLED: '1',
    pnpm_config_pm_on_fail: 'ignore',
    pnpm_config_verify_deps_before_run: 'false',
  };
}

/** For fetching packages, during which none of the uploaded code runs. */
export const installEnvironment = (): NodeJS.ProcessEnv => ({
  ...ours(registryAccess),
  ...systemEnvironment(),
});

/** For the uploaded code: its app's variables, and a home of its own. */
export const siteEnvironment = (variables: Record<string, string>, home: string): NodeJS.ProcessEnv => ({
  ...variables,
  ...systemEnvironment(),
  HOME: home,
  USERPROFILE: home,
});

/** A build may print a variable, or the password inside an address. */
export function withoutValues(text: string, variables: Record<string, string>): string {
  return Object.values(variables)
    .flatMap((value) => [value, ...value.split('\n'), URL.parse(value)?.password ?? ''])
    .filter((value) => value.length >= 4)
    .sort((a, b) => b.length - a.length)
    .reduce((rest, value) => rest.replaceAll(value, '***'), text);
}
