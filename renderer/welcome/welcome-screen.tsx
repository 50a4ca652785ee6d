import './welcome-screen.css';
import { useLayoutEffect, useRef } from 'react';
import { inspireMessages } from '../messages/inspire/inspire-messages.ts';
import { Hull } from '../ui/boat/hull.tsx';
import { Mascot } from '../ui/boat/mascot.tsx';
import { velmora } from '../ui/bridge.ts';
import { Button, LinkButton } from '../ui/controls/button.tsx';
import { CloseButton } from '../ui/controls/close-button.tsx';
import { LanguagePills } from '../ui/language/language-pills.tsx';
import { useT } from '../ui/language/locale.ts';
import { EscapeCloser } from '../ui/modal/escape-closer.tsx';
import { takeFocus } from '../ui/modal/focus-trap.ts';

export interface WelcomeScreenProps {
  onStart: () => void;
  onSkip: () => void;
  /** Given only while the person is known to be signed out. */
  onLogin?: () => void;
}

const steps = [
  { number: '01', title: 'onboarding.step1Title', text: 'onboarding.step1Desc', boat: <Hull /> },
  {
    number: '02',
    title: 'onboarding.step2Title',
    text: 'onboarding.step2Desc',
    boat: <Hull frames={1} planks={0.6} />,
  },
  {
    number: '03',
    title: 'onboarding.step3Title',
    text: 'onboarding.step3Desc',
    boat: <Hull frames={1} planks={1} paint={1} sail={1} afloat />,
  },
] as const;

/** Greets a new person over the whole window. */
export function WelcomeScreen({ onStart, onSkip, onLogin }: WelcomeScreenProps) {
  const t = useT(inspireMessages);
  const screen = useRef<HTMLElement>(null);
  useLayoutEffect(() => (screen.current ? takeFocus(screen.current) : undefined), []);
  const choose = (action: 'start' | 'login' | 'skip', then: () => void) => () => {
    velmora.track('ui.welcome', { action });
    then();
  };
  return (
    <main className="welcome" ref={screen} aria-label={t('onboarding.brand')}>
      <EscapeCloser onClose={onSkip} />
      <div className="corner">
        <LanguagePills />
        <CloseButton onClick={onSkip} />
      </div>
      <div className="who">
        <Mascot size={40} />
        <div>
          <b>{t('onboarding.brand')}</b>
          {t('onboarding.platform')}
        </div>
      </div>
      <h1>
        {t('onboarding.title')}
        <br />
        <em>{t('onboarding.title2')}</em>
      </h1>
      <p>{t('onboarding.intro')}</p>
      <ol>
        {steps.map(({ number, title, text, boat }) => (
          <li key={number}>
            {boat}
            <small>{number}</small>
            <b>{t(title)}</b>
            {t(text)}
          </li>
        ))}
      </ol>
      <div className="go">
        <Button look="primary" size="large" onClick={choose('start', onStart)}>
          {t('onboarding.start')} →
        </Button>
        {onLogin && (
          <>
            <span>
              {t('onboarding.haveAccount')}{' '}
              <LinkButton onClick={choose('login', onLogin)}>{t('onboarding.login')}</LinkButton>
            </span>
            <span className="faint">·</span>
          </>
        )}
        <LinkButton look="quiet" onClick={choose('skip', onSkip)}>
          {t('onboarding.skip')}
        </LinkButton>
      </div>
    </main>
  );
}
