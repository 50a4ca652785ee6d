import { execFile, execFileSync } from 'node:child_process';

/** How long an answer of the system is good before it is asked again, in the background. */
const freshMs = 5_000;
const languageTag = /^[a-z]{2,3}(-[a-z\d]+)*$/i;

/** The user's languages as tags such as `zh-CN`, best first. */
export function makeLanguages(): () => string[] {
  const question = languageQuestion(process.platform);
  if (!question) return () => orEnglish(languagesFromEnvironment(process.env));

  const { command, args } = question;
  const options = { encoding: 'utf8', timeout: 5_000, windowsHide: true } as const;
  let known: string[] | undefined;
  let askedAt = 0;
  return () => {
    if (!known) {
      try {
        known = languageTags(execFileSync(command, args, options));
      } catch {
        known = [];
      }
      askedAt = Date.now();
    } else if (Date.now() - askedAt > freshMs) {
      askedAt = Date.now();
      execFile(command, args, options, (error, answer) => {
        if (!error) known = languageTags(answer);
      });
    }
    return orEnglish(known);
  };
}

function languageQuestion(platform: NodeJS.Platform): { command: string; args: string[] } | undefined {
  if (platform === 'darwin') return { command: 'defaults', args: ['read', '-g', 'AppleLanguages'] };
  if (platform !== 'win32') return undefined;
  const key = 'HKCU\\Control Panel\\International\\User Profile';
  return { command: 'reg', args: ['query', key, '/v', 'Languages'] };
}

/**
 * The tags in an answer such as `( "zh-Hans-CN", "en-US" )` or
 * `    Languages    REG_MULTI_SZ    zh-Hans-CN\0en-US`.
 */
export function languageTags(answer: string): string[] {
  const list = answer.split('REG_MULTI_SZ').at(-1) ?? '';
  return list.split(/[\s"(),]+|\\0/).filter((part) => languageTag.test(part));
}

/** LANGUAGE is a list and comes first, except for the plain locale `C`. */
export function languagesFromEnvironment(env: NodeJS.ProcessEnv): string[] {
  const locale = env.LC_ALL || env.LC_MESSAGES || env.LANG;
  if (!locale || !tagOfLocale(locale)) return [];
  const tags = [...(env.LANGUAGE ?? '').split(':'), locale].map(tagOfLocale);
  return [...new Set(tags.filter((tag) => tag !== undefined))];
}

/** `zh_CN.UTF-8` is `zh-CN`; `C` and `POSIX` are no language. */
function tagOfLocale(locale: string): string | undefined {
  const tag = locale.replace(/[.@].*/, '').replaceAll('_', '-');
  return languageTag.test(tag) ? tag : undefined;
}

const orEnglish = (languages: string[]) => (languages.length ? [...languages] : ['en-US']);
