import { useState } from 'react';
import type { AuthState } from '../../../shared/bridge/areas/account.ts';
import { basicMessages } from '../../messages/basic/basic-messages.ts';
import { velmora } from '../../ui/bridge.ts';
import { friendlyError, UserError } from '../../ui/errors/friendly-error.ts';
import { readStored, writeStored } from '../../ui/hooks/stored.ts';
import { useSecondTick } from '../../ui/hooks/time/use-second-tick.ts';
import { useAction } from '../../ui/hooks/use-action.ts';
import { useT } from '../../ui/language/locale.ts';
import { shortestPassword } from './sign-in-fields.ts';

const emailKey = 'tova-login-email';
const resendAfterMs = 60_000;

const empty = { email: '', password: '', code: '', newPassword: '', pasted: '' };
export type SignInFields = typeof empty;
export type SignInStep = 'signIn' | 'sendCode' | 'finish' | 'google' | 'paste';
export type SignInWork = ReturnType<typeof useSignIn>;

/** Everything a sign-in form holds and does. One step runs at a time. */
export function useSignIn(auth: AuthState) {
  const t = useT(basicMessages);
  const [fields, setFields] = useState({ ...empty, email: readStored(emailKey) ?? '' });
  const [codeSent, setCodeSent] = useState(false);
  const [resendAt, setResendAt] = useState(0);
  const [step, setStep] = useState<SignInStep>();
  /** A code has signed the person in, but the password that belongs to it is not saved yet. */
  const [passwordOwed, setPasswordOwed] = useState(false);

  const email = fields.email.trim();
  const secondsLeft = Math.max(0, Math.ceil((resendAt - Date.now()) / 1000));
  useSecondTick(secondsLeft > 0);

  const steps: Record<SignInStep, () => Promise<unknown>> = {
    signIn() {
      writeStored(emailKey, email);
      return velmora.authPasswordLogin(email, fields.password);
    },
    async sendCode() {
      writeStored(emailKey, email);
      await velmora.authOtpSend(email);
      setCodeSent(true);
      setResendAt(Date.now() + resendAfterMs);
    },
    async finish() {
      if (fields.newPassword.length < shortestPassword) throw new UserError(t('login.passwordMin'));
      if (!auth.user) await velmora.authOtpVerify(email, fields.code);
      await velmora.authPasswordSet(fields.newPassword).catch((failure) => {
        setPasswordOwed(true);
        throw new UserError(t('login.setFailedKeep', { reason: friendlyError(failure) }));
      });
      setPasswordOwed(false);
    },
    google: () => velmora.authLogin('google'),
    paste: () => velmora.authPasteCode(fields.pasted),
  };
  const { run, busy, error, clearError } = useAction((next: SignInStep) => {
    setStep(next);
    return steps[next]();
  });

  return {
    fields,
    email,
    type: (change: Partial<SignInFields>) => setFields((now) => ({ ...now, ...change })),
    codeSent,
    secondsLeft,
    /** The last step has led to the browser, where the sign-in goes on. */
    inBrowser: step === 'google' && !busy && !error,
    run,
    busy,
    /** The step under way. */
    doing: busy ? step : undefined,
    error,
    /** Signed in, and nothing of it is left to do. */
    done: Boolean(auth.user) && !busy && !passwordOwed,
    forgetCode() {
      setCodeSent(false);
      setFields((now) => ({ ...now, code: '' }));
    },
    dismissError() {
      clearError();
      setPasswordOwed(false);
    },
  };
}
