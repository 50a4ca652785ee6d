import './signing.css';
import { useState } from 'react';
import { publishMessages } from '../../../shared/messages/publish/publish-messages.ts';
import { LinkButton } from '../../ui/controls/button.tsx';
import { Segments } from '../../ui/controls/choices.tsx';
import { useT } from '../../ui/language/locale.ts';
import { type SigningAnswers, signingPlan } from './signing-plan.ts';
import { SigningPlanNote } from './signing-plan-note.tsx';

interface SigningQuestionsProps {
  answers: SigningAnswers;
  onChange(answers: SigningAnswers): void;
}

/** An answer drops the answers after it. */
export function SigningQuestions({ answers, onChange }: SigningQuestionsProps) {
  const t = useT(publishMessages);
  const { playBefore, hasKeystore, appSigning } = answers;
  const isKeyLost = playBefore && hasKeystore === false;
  const plan = signingPlan(answers);
  return (
    <section className="stack signing">
      <b>{t('pubs.title')}</b>
      <YesNoQuestion about="Play" value={playBefore} onPick={(yes) => onChange({ playBefore: yes })} />
      {playBefore && (
        <YesNoQuestion
          about="Keystore"
          value={hasKeystore}
          onPick={(yes) => onChange({ playBefore, hasKeystore: yes })}
        />
      )}
      {isKeyLost && (
        <YesNoQuestion
          about="AppSigning"
          value={appSigning}
          onPick={(yes) => onChange({ ...answers, appSigning: yes })}
        />
      )}
      {isKeyLost && !plan && <WhereToLook />}
      {plan && <SigningPlanNote plan={plan} />}
    </section>
  );
}

interface YesNoQuestionProps {
  about: 'Play' | 'Keystore' | 'AppSigning';
  value?: boolean;
  onPick(yes: boolean): void;
}

function YesNoQuestion({ about, value, onPick }: YesNoQuestionProps) {
  const t = useT(publishMessages);
  const question = t(`pubs.q${about}`);
  return (
    <div className="spread">
      <span>{question}</span>
      <Segments<string>
        label={question}
        choices={[
          { value: 'false', label: t(`pubs.no${about}`) },
          { value: 'true', label: t(`pubs.yes${about}`) },
        ]}
        value={String(value)}
        onChange={(picked) => onPick(picked === 'true')}
      />
    </div>
  );
}

function WhereToLook() {
  const t = useT(publishMessages);
  const [isAsked, setAsked] = useState(false);
  return (
    <p className="remark" aria-live="polite">
      {isAsked ? (
        t('pubs.unsureHow')
      ) : (
        <LinkButton onClick={() => setAsked(true)}>{t('pubs.unsure')}</LinkButton>
      )}
    </p>
  );
}
