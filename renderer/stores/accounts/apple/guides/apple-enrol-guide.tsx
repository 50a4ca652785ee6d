import { type ReactNode, useState } from 'react';
import { releaseMessages } from '../../../../messages/release/release-messages.ts';
import { Button, LinkButton } from '../../../../ui/controls/button.tsx';
import { Radios } from '../../../../ui/controls/choices.tsx';
import { Check } from '../../../../ui/controls/field.tsx';
import { Icon } from '../../../../ui/icons/icon.tsx';
import { renderInlineMarkup } from '../../../../ui/labels/inline-markup.tsx';
import { useT } from '../../../../ui/language/locale.ts';
import { outsideAddresses } from '../../../../ui/links/outside-addresses.ts';
import { OutsideLink } from '../../../../ui/links/outside-links.tsx';
import { EnrolMock } from './enrol-mock.tsx';
import {
  type EnrolState,
  type EnrolStep,
  enrolModes,
  enrolProgress,
  enrolSteps,
  loadEnrolment,
  saveEnrolment,
} from './enrolment.ts';
import { GuideStep } from './guide-step.tsx';

interface GuideProps {
  /** The hosted account can be used meanwhile. */
  hasHosted: boolean;
  onAndroid(): void;
}

interface StepsProps extends GuideProps {
  state: EnrolState;
  change(fields: Partial<EnrolState>): void;
}

/** Asks whether the person has a developer account; `children` is for those who do. */
export function AppleEnrolGuide({ children, ...guide }: GuideProps & { children: ReactNode }) {
  const t = useT(releaseMessages);
  const [state, setState] = useState(() => loadEnrolment());
  function change(fields: Partial<EnrolState>) {
    const next = { ...state, ...fields };
    setState(next);
    saveEnrolment(next);
  }
  return (
    <>
      <fieldset className="enroll-ask">
        <legend>{t('enroll.ask')}</legend>
        <Radios
          choices={enrolModes.map((mode) => ({
            value: mode,
            label: (
              <span>
                {t(`enroll.${mode}`)}
                <small>{t(`enroll.${mode}Hint`)}</small>
              </span>
            ),
          }))}
          value={state.mode}
          onChange={(mode) => change({ mode })}
        />
      </fieldset>
      {state.mode === 'have' && children}
      {state.mode === 'apply' && <ApplySteps {...guide} state={state} change={change} />}
      {state.mode === 'later' && (
        <div className="stack">
          <p className="muted">{t(guide.hasHosted ? 'enroll.laterShared' : 'enroll.laterNone')}</p>
          <div className="acts">
            <Button onClick={guide.onAndroid}>{t('enroll.toAndroid')}</Button>
            <LinkButton onClick={() => change({ mode: 'apply' })}>{t('enroll.applyNow')}</LinkButton>
          </div>
        </div>
      )}
    </>
  );
}

const enrolLines = (text: string) => (
  <ul className="enroll-lines">
    {text.split('\n').map((line) => (
      <li key={line}>{renderInlineMarkup(line)}</li>
    ))}
  </ul>
);

function ApplySteps(props: StepsProps) {
  const t = useT(releaseMessages);
  const { state, change } = props;
  const { ticked, next } = enrolProgress(state);
  /** Without a choice, the next step is open. */
  const [chosen, choose] = useState<EnrolStep | 's5' | 'none'>();
  const foldOf = (step: EnrolStep | 's5') => {
    const open = step === (chosen ?? next);
    return { open, toggle: () => choose(open ? 'none' : step) };
  };
  function tick(step: EnrolStep, isDone: boolean) {
    change({ done: isDone ? [...state.done, step] : state.done.filter((one) => one !== step) });
    if (isDone) choose(undefined);
  }
  function markSent() {
    change({ submitted: true });
    choose('s5');
  }
  return (
    <div className="stack">
      <p className="muted">{t('enroll.intro')}</p>
      <div className="spread">
        <b role="status">{t('enroll.progress', { done: ticked, total: enrolSteps.length + 1 })}</b>
        <OutsideLink href={t('enroll.officialUrl')}>{t('enroll.official')}</OutsideLink>
      </div>
      <ol>
        {enrolSteps.map((step, index) => {
          const isDone = state.done.includes(step);
          return (
            <GuideStep
              key={step}
              mark={isDone ? <Icon name="tick" className="done" /> : index + 1}
              title={t(`enroll.${step}.title`)}
              fold={foldOf(step)}
            >
              {enrolLines(t(`enroll.${step}.body`))}
              <EnrolMock step={step} />
              <div className="acts">
                {step === 's1' && (
                  <OutsideLink href={outsideAddresses.appleSignUp}>{t('enroll.s1.link')}</OutsideLink>
                )}
                <Check checked={isDone} onChange={() => tick(step, !isDone)}>
                  {t('enroll.stepDone')}
                </Check>
              </div>
            </GuideStep>
          );
        })}
        <GuideStep
          mark={state.submitted ? <Icon name="clock" /> : enrolSteps.length + 1}
          title={t('enroll.s5.title')}
          fold={foldOf('s5')}
        >
          {state.submitted ? (
            <Waiting {...props} />
          ) : (
            <>
              {enrolLines(t('enroll.s5.body'))}
              <div className="acts">
                <Button look="primary" onClick={markSent}>
                  {t('enroll.submitted')}
                </Button>
              </div>
            </>
          )}
        </GuideStep>
      </ol>
      <div className="acts">
        <LinkButton onClick={() => change({ mode: 'have' })}>{t('enroll.haveNow')}</LinkButton>
      </div>
    </div>
  );
}

function Waiting({ hasHosted, onAndroid, change }: StepsProps) {
  const t = useT(releaseMessages);
  return (
    <>
      <p>{t('enroll.waiting')}</p>
      <p className="muted">{t(hasHosted ? 'enroll.waitingShared' : 'enroll.waitingNone')}</p>
      <div className="acts">
        <Button look="primary" onClick={() => change({ mode: 'have' })}>
          {t('enroll.approved')}
        </Button>
        <Button onClick={onAndroid}>{t('enroll.toAndroid')}</Button>
        <LinkButton onClick={() => change({ submitted: false })}>{t('enroll.notSubmitted')}</LinkButton>
      </div>
    </>
  );
}
