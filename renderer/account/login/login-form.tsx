import './login-form.css';
import { type KeyboardEvent, type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { AuthState } from '../../../shared/bridge/areas/account.ts';
import { basicMessages } from '../../messages/basic/basic-messages.ts';
import { Button, LinkButton } from '../../ui/controls/button.tsx';
import { Tabs } from '../../ui/controls/choices.tsx';
import { CloseButton } from '../../ui/controls/close-button.tsx';
import { TextField } from '../../ui/controls/field.tsx';
import { Fold } from '../../ui/controls/fold.tsx';
import { isComposing } from '../../ui/controls/input/is-composing.ts';
import { Working } from '../../ui/controls/tide.tsx';
import { useT } from '../../ui/language/locale.ts';
import { ErrorNotice } from '../../ui/notices/notice.tsx';
import { GoogleLogo } from './google-logo.tsx';
import { NoKeyringNote } from './no-keyring-note.tsx';
import { canFinish, codeDigits, isEmail, shortestPassword } from './sign-in-fields.ts';
import { type SignInWork, useSignIn } from './use-sign-in.ts';

export interface LoginFormProps {
  auth: AuthState;
  /** The person is signed in and all they asked for is done. */
  onDone: () => void;
  /** Stands beside the tabs. */
  close?: ReactNode;
}

/** All ways to sign in: password, e-mail code, browser, and the code that the browser shows. */
export function LoginForm({ auth, onDone, close }: LoginFormProps) {
  const t = useT(basicMessages);
  const [tab, setTab] = useState<'login' | 'register'>('login');
  const signIn = useSignIn(auth);

  const { done } = signIn;
  useLayoutEffect(() => {
    if (done) onDone();
  }, [done, onDone]);

  const change = (next: typeof tab) => {
    setTab(next);
    signIn.dismissError();
    signIn.forgetCode();
  };
  return (
    <div className="sign-in">
      <header>
        <Tabs
          label={t('login.title')}
          choices={[
            { value: 'login', label: t('login.title') },
            { value: 'register', label: t('login.tabRegister') },
          ]}
          value={tab}
          onChange={change}
        />
        {close}
      </header>
      {tab === 'login' ? (
        <WithPassword signIn={signIn} onForgot={() => change('register')} />
      ) : (
        <WithCode signIn={signIn} />
      )}
      <ErrorNotice error={signIn.error} action={auth.user && <CloseButton onClick={signIn.dismissError} />} />
      <div className="or">{t('login.or')}</div>
      <WithBrowser signIn={signIn} />
      <NoKeyringNote />
    </div>
  );
}

/** The name of a field stands inside it until something is typed. */
const named = (name: string) => ({ placeholder: name, 'aria-label': name });

const onEnter = (act: () => void) => (event: KeyboardEvent) => {
  if (event.key === 'Enter' && !isComposing(event.nativeEvent)) act();
};

/** Whoever walks through the tabs by keyboard keeps their place. */
const isWalkingTabs = () => document.activeElement?.matches('[role="tab"]:focus-visible') ?? false;

interface EmailFieldProps {
  signIn: SignInWork;
  locked?: boolean;
  onKeyDown?: (event: KeyboardEvent) => void;
}

function EmailField({ signIn, locked, onKeyDown }: EmailFieldProps) {
  const t = useT(basicMessages);
  return (
    <TextField
      type="email"
      autoFocus={!isWalkingTabs()}
      autoComplete="username"
      {...named(t('login.email'))}
      disabled={signIn.busy || locked}
      value={signIn.fields.email}
      onChange={(event) => signIn.type({ email: event.target.value })}
      onKeyDown={onKeyDown}
    />
  );
}

function WithPassword({ signIn, onForgot }: { signIn: SignInWork; onForgot: () => void }) {
  const t = useT(basicMessages);
  const { fields, type, busy, doing, run } = signIn;
  return (
    <>
      <EmailField signIn={signIn} />
      <TextField
        type="password"
        autoComplete="current-password"
        {...named(t('login.password'))}
        disabled={busy}
        value={fields.password}
        onChange={(event) => type({ password: event.target.value })}
        onKeyDown={onEnter(() => run('signIn'))}
      />
      <Button
        look="primary"
        className="wide"
        busy={doing === 'signIn'}
        disabled={busy || !isEmail(fields.email) || !fields.password}
        onClick={() => run('signIn')}
      >
        {t(doing === 'signIn' ? 'login.loggingIn' : 'login.title')}
      </Button>
      <LinkButton look="quiet" disabled={busy} onClick={onForgot}>
        {t('login.forgot')}
      </LinkButton>
    </>
  );
}

/** Makes an account, or gives an old one a new password. */
function WithCode({ signIn }: { signIn: SignInWork }) {
  const t = useT(basicMessages);
  const { fields, type, busy, doing, run, codeSent, secondsLeft } = signIn;
  const length = fields.newPassword.length;
  const canSend = isEmail(fields.email) && !busy && secondsLeft === 0;
  const code = useRef<HTMLInputElement>(null);
  const password = useRef<HTMLInputElement>(null);
  const awaitsCode = codeSent && !busy && !fields.code;
  useEffect(() => {
    if (awaitsCode) code.current?.focus();
  }, [awaitsCode]);
  return (
    <>
      <p>{t('login.registerIntro')}</p>
      <div className="send-code">
        <EmailField signIn={signIn} locked={codeSent} onKeyDown={onEnter(() => canSend && run('sendCode'))} />
        <Button busy={doing === 'sendCode'} disabled={!canSend} onClick={() => run('sendCode')}>
          {secondsLeft > 0
            ? t('login.resendIn', { s: secondsLeft })
            : t(codeSent ? 'login.resend' : 'login.sendCode')}
        </Button>
      </div>
      {codeSent && (
        <small className="sent">
          {t('login.codeSent', { email: signIn.email })}{' '}
          <LinkButton disabled={busy} onClick={signIn.forgetCode}>
            {t('login.changeEmail')}
          </LinkButton>
        </small>
      )}
      <TextField
        ref={code}
        inputMode="numeric"
        autoComplete="one-time-code"
        {...named(t('login.otpPlaceholder'))}
        disabled={busy || !codeSent}
        value={fields.code}
        onChange={(event) => type({ code: codeDigits(event.target.value) })}
        onKeyDown={onEnter(() => (length > 0 ? run('finish') : password.current?.focus()))}
      />
      <TextField
        ref={password}
        type="password"
        autoComplete="new-password"
        {...named(t('login.newPasswordPlaceholder'))}
        help={codeSent && length > 0 && length < shortestPassword && t('login.passwordMin')}
        disabled={busy || !codeSent}
        value={fields.newPassword}
        onChange={(event) => type({ newPassword: event.target.value })}
        onKeyDown={onEnter(() => run('finish'))}
      />
      <Button
        look="primary"
        className="wide"
        busy={doing === 'finish'}
        disabled={busy || !codeSent || !canFinish(fields.code, fields.newPassword)}
        onClick={() => run('finish')}
      >
        {t(doing === 'finish' ? 'login.processing' : 'login.finish')}
      </Button>
    </>
  );
}

/** What the sign-in codes of the web page begin with. */
const codeStart = 'TOVA1.…';

function WithBrowser({ signIn }: { signIn: SignInWork }) {
  const t = useT(basicMessages);
  const { fields, type, busy, doing, run, inBrowser } = signIn;
  const canPaste = Boolean(fields.pasted.trim()) && !busy;
  return (
    <>
      <Button className="wide google" disabled={busy} onClick={() => run('google')}>
        <GoogleLogo />
        <span>
          {t('login.google')}
          <small role="status">
            {inBrowser && <Working />}
            {t(inBrowser ? 'login.inBrowser' : 'login.googleHint')}
          </small>
        </span>
      </Button>
      <Fold summary={t('login.browserStuck')}>
        <p>{t('login.pasteHint')}</p>
        <div className="paste-code">
          <TextField
            {...named(codeStart)}
            spellCheck={false}
            disabled={busy}
            value={fields.pasted}
            onChange={(event) => type({ pasted: event.target.value })}
            onKeyDown={onEnter(() => canPaste && run('paste'))}
          />
          <Button busy={doing === 'paste'} disabled={!canPaste} onClick={() => run('paste')}>
            {t('common.ok')}
          </Button>
        </div>
      </Fold>
    </>
  );
}
