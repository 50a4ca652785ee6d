import type { CheckContext } from '../check-context.ts';
import type { CheckSpec } from '../check-item.ts';
import { type CodeMatch, codeHas } from './search-code.ts';

const signInSignal =
  /\b(?:signIn|signin|sign_in|logIn|login|signUp|sign_up|signInWith\w*)\s*\(|supabase\.auth|firebase\/auth|GoogleSignin|AppleAuthentication|useAuth\(/;

const signUpSignal =
  /\b(?:sign_up|createUser|createAccount|register(?:User|Account)?|signInAnonymously|signInWith(?:OAuth|Apple|Google|Facebook|Github|IdToken|Credential|Popup|Redirect|Otp|PhoneNumber))\s*\(|supabase\.auth|firebase\/auth|GoogleSignin|AppleAuthentication|注册|创建账号|Buat akun|Daftar|Create account|Sign ?up/i;

export const accountDeletionSignal =
  /delete[_-]?account|delete_?user|removeAccount|closeAccount|account[_-]?deletion|(?:删除|注销)[账帐]号|hapus akun/i;

/** Both stores ask for a way to delete accounts only where the app can create them. */
export async function exemptFromDeletion(
  context: CheckContext,
): Promise<Pick<CheckSpec, 'status' | 'reason' | 'waived'> | undefined> {
  if (context.accountsManaged) return { status: 'pass', reason: 'managed', waived: true };
  if (!(await codeHas(context, signInSignal))) return { status: 'pass', reason: 'noLogin' };
  if (!(await codeHas(context, signUpSignal))) return { status: 'pass', reason: 'noSignup' };
  return undefined;
}

export const isCommentLine = (line: string): boolean => /^\s*(?:\/\/|\/?\*)/.test(line);

const nonAppFolder = /^(?:apps\/web|server|backend|api|web|blueprints|kits)\//;

/** Code that runs on the phone. */
export const isInApp = ({ file, match }: CodeMatch): boolean =>
  !nonAppFolder.test(file) && !isCommentLine(match.input);
