import { join } from 'node:path';
import { readPackageFile } from '../../../projects/stack/web-project.ts';
import { codeExcerpts, quotedFile, quotedLine, sourcePaths } from '../code-excerpts.ts';
import { redacted } from '../redacted.ts';

const privacySignal =
  /fetch\(|axios|https:\/\/\w|signIn|login|auth|token|SecureStore|AsyncStorage|MMKV|Notifications|registerPush|ImagePicker|DocumentPicker|Camera|Location|Contacts|Microphone|Audio|analytics|sentry|crash|upload|attachment|email|phone|delete|openai|llm|chat|model/i;

/** What a model needs to tell which data an app handles: its packages, its configuration, its telling lines. */
export async function privacyContext(dir: string, appRoot = '.'): Promise<string> {
  const root = join(dir, appRoot);
  const paths = await sourcePaths(root, /\.(tsx?|jsx?|mjs|swift|kt|java|dart)$/);
  const facts = {
    dependencies: Object.keys((await readPackageFile(root))?.dependencies ?? {}),
    appJson: await quotedFile(dir, join(appRoot, 'app.json'), 4000),
    readme: await quotedFile(dir, 'README.md', 3000),
    files: paths.slice(0, 300),
  };
  const excerpts = await codeExcerpts(root, paths, 36_000, (lines) =>
    lines
      .filter((line) => privacySignal.test(line))
      .slice(0, 12)
      .map(quotedLine)
      .join('\n'),
  );
  return redacted(`${JSON.stringify(facts)}\n\n${excerpts}`);
}
