import type { CheckContext } from '../check-context.ts';
import { type CheckSpec, failsIf } from '../check-item.ts';
import {
  accountDeletionSignal,
  appleSignIn,
  exemptFromDeletion,
  searchApp,
  socialSignIn,
} from '../code/code-signals.ts';
import { codeHas } from '../code/search-code.ts';

/** What Apple's reviewers look for when they use the app. */

const social = {
  packages: [
    '@react-native-google-signin/google-signin',
    'react-native-fbsdk-next',
    'react-native-wechat-lib',
    '@react-native-seoul/kakao-login',
    '@react-native-seoul/naver-login',
  ],
  use: socialSignIn,
};
const apple = {
  packages: ['expo-apple-authentication', '@invertase/react-native-apple-authentication'],
  use: appleSignIn,
};
const placeholderText = /lorem ipsum|coming soon|敬请期待|即将上线|即将推出|segera hadir/i;

export async function accountDeletionCheck(context: CheckContext): Promise<CheckSpec> {
  const check = { id: 'ios.accountDeletion', severity: 'warn' } as const;
  const exempt = await exemptFromDeletion(context);
  if (exempt) return { ...check, ...exempt };
  const status = failsIf(!(await codeHas(context, accountDeletionSignal)));
  return { ...check, status, fix: { files: [], aiFixable: true } };
}

export async function loginServicesCheck(
  context: CheckContext,
  dependencies: ReadonlySet<string>,
): Promise<CheckSpec> {
  const check = { id: 'ios.loginServices', severity: 'block' } as const;
  const offers = async ({ packages, use }: typeof apple) =>
    packages.some((name) => dependencies.has(name)) || (await searchApp(context, use, 1)).length > 0;
  if (!(await offers(social))) return { ...check, status: 'pass', reason: 'noThirdParty' };
  return { ...check, status: failsIf(!(await offers(apple))), fix: { files: [], aiFixable: true } };
}

export async function placeholderCheck(context: CheckContext): Promise<CheckSpec> {
  const files = [...new Set((await searchApp(context, placeholderText, 5)).map(({ file }) => file))];
  return {
    id: 'ios.placeholder',
    severity: 'warn',
    status: failsIf(files.length),
    vars: { where: files.join('、') },
    fix: { files, aiFixable: true },
  };
}
