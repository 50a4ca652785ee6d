import './add-target-card.css';
import { useState } from 'react';
import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import type { PublishSource, StorePlatform } from '../../../../shared/records/product-code.ts';
import { addableTarget } from '../../../../shared/release/store-rows.ts';
import { velmora } from '../../../ui/bridge.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { useT } from '../../../ui/language/locale.ts';
import { Failure } from '../../../ui/notices/failure.tsx';
import { emptySigningAnswers, signingPlan } from '../../signing/signing-plan.ts';
import { SigningQuestions } from '../../signing/signing-questions.tsx';

interface AddTargetCardProps {
  projectId: string;
  source: PublishSource;
  onDone(added: StorePlatform): Promise<unknown>;
}

/** Adds the second system to a product that is published for one. */
export function AddTargetCard({ projectId, source, onDone }: AddTargetCardProps) {
  const t = useT(publishMessages);
  const [answers, setAnswers] = useState(emptySigningAnswers);
  const plan = signingPlan(answers);
  const add = useAction(async (os: StorePlatform) => {
    await velmora.publishAddTarget(projectId, os, plan);
    await onDone(os);
  });
  const os = addableTarget(source);
  if (!os) return null;
  const names = { os: t(`pubb.row.${os}`), have: t(os === 'ios' ? 'pubb.row.android' : 'pubb.row.ios') };
  const lacking = os === 'android' && !plan ? t('pubb.add.needSigning') : undefined;
  return (
    <section className="add-target stack airy">
      <header>
        <h2>{t('pubb.add.title', names)}</h2>
        <p className="muted">{t('pubb.add.desc', names)}</p>
      </header>
      {os === 'android' && <SigningQuestions answers={answers} onChange={setAnswers} />}
      <Failure error={add.error} />
      <footer>
        <Button
          look="primary"
          busy={add.busy}
          disabled={Boolean(lacking)}
          title={lacking}
          onClick={() => add.run(os)}
        >
          {t('pubb.add.go', names)}
        </Button>
        {lacking && <small className="muted">{lacking}</small>}
      </footer>
    </section>
  );
}
