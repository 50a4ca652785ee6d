import { useState } from 'react';
import type {
  ProductionAccessAnswers,
  ProductionAccessState,
} from '../../../../shared/records/publishing/release-workflow.ts';
import { productionAccessQuestions } from '../../../../shared/records/publishing/store-choices.ts';
import { prodAccessMessages } from '../../../messages/prod-access/prod-access-messages.ts';
import { makeFormEdits, useFormEdits } from '../../../release/draft/form-edits.ts';
import { velmora } from '../../../ui/bridge.ts';
import { Button, LinkButton } from '../../../ui/controls/button.tsx';
import { SpinnerLine } from '../../../ui/controls/tide.tsx';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { useT } from '../../../ui/language/locale.ts';
import { confirm } from '../../../ui/modal/confirm.tsx';
import { Failure } from '../../../ui/notices/failure.tsx';
import { dotted } from '../../pieces/release-words.ts';
import { useWizard } from '../wizard-context.ts';
import { jumpToFillIn, needsPerson } from './fill-in.ts';
import { ProductionAccessQuestion } from './production-access-question.tsx';

type Draft = NonNullable<ProductionAccessState['draft']>;
type Doing = 'draft' | 'save' | 'submit';

interface FormProps {
  state: ProductionAccessState;
  holder: string;
  onState: (state: ProductionAccessState) => void;
}

const answerEdits = makeFormEdits<ProductionAccessAnswers>({
  name: 'productionAccess',
  texts: productionAccessQuestions,
});

export function ProductionAccessForm({ state, holder, onState }: FormProps) {
  const t = useT(prodAccessMessages);
  const { project, readOnly } = useWizard();
  const projectId = project.id;
  const { draft } = state;
  // by draft too, so that a new one starts afresh
  const edits = useFormEdits(answerEdits, `${projectId}:${draft?.generatedAt}`, draft?.answers);
  const answers = edits.form ?? {};
  const needing = productionAccessQuestions.filter((question) => needsPerson(answers[question]));
  const [last, setLast] = useState<Doing>();

  const { run, busy, error } = useAction(async (doing: Doing) => {
    setLast(doing);
    const whole = Object.fromEntries(
      productionAccessQuestions.map((question) => [question, answers[question] ?? '']),
    );
    if (doing === 'draft') onState(await velmora.prodAccessDraft(projectId));
    else
      onState(await (doing === 'save' ? velmora.prodAccessSave : velmora.prodAccessSubmit)(projectId, whole));
    edits.forget();
  });
  async function submit() {
    if (await confirm({ title: t('pa.confirmTitle'), body: t('pa.confirmBody'), ok: t('pa.submit') }))
      await run('submit');
  }

  async function redraft() {
    if (await confirm({ title: t('pa.redraftTitle'), body: t('pa.redraftBody'), ok: t('pa.redraft') }))
      await run('draft');
  }

  return (
    <>
      <p className="muted">{t('pa.intro')}</p>
      {state.approver === 'holder' && <p className="muted">{t('pa.introHolder', { name: holder })}</p>}
      {draft && (
        <>
          {draft.facts && <ProductionAccessFacts facts={draft.facts} />}
          <p className="remark">
            {t('pa.english')}
            <br />
            {t('pa.fillHint')}
          </p>
          {productionAccessQuestions.map((question) => (
            <ProductionAccessQuestion
              key={question}
              question={question}
              value={answers[question] ?? ''}
              disabled={readOnly || busy}
              onChange={(answer) => edits.set({ [question]: answer })}
            />
          ))}
        </>
      )}
      {busy && last === 'draft' && <SpinnerLine>{t('pa.drafting')}</SpinnerLine>}
      <Failure error={error} />
      {!readOnly && (
        <div className="acts">
          {draft ? (
            <>
              <Button look="primary" disabled={busy || needing.length > 0} onClick={submit}>
                {t('pa.submit')}
              </Button>
              <Button disabled={busy} onClick={() => run('save')}>
                {t('pa.save')}
              </Button>
              <LinkButton disabled={busy} onClick={redraft}>
                {t('pa.redraft')}
              </LinkButton>
              <small role="status">
                {dotted(
                  needing.length > 0 && t('pa.submitWhy', { n: needing.length }),
                  last === 'save' && !busy && !error && !edits.dirty && t('pa.saved'),
                )}
              </small>
            </>
          ) : (
            <Button look="primary" disabled={busy} onClick={() => run('draft')}>
              {t('pa.draft')}
            </Button>
          )}
        </div>
      )}
      {!readOnly && draft && needing.length > 0 && (
        <p className="prod-access-jump">
          <span className="muted">{t('pa.jump')}</span>
          {needing.map((question) => (
            <LinkButton key={question} onClick={() => jumpToFillIn(question)}>
              {t(`pa.q.${question}`)}
            </LinkButton>
          ))}
        </p>
      )}
    </>
  );
}

function ProductionAccessFacts({ facts }: Pick<Draft, 'facts'>) {
  const t = useT(prodAccessMessages);
  const counts = [
    ['days', facts.daysElapsed],
    ['listed', facts.testersListed],
    ['pool', facts.testersFromPool || undefined],
    ['optedIn', facts.optedIn],
    ['devices', facts.devices],
    ['builds', facts.buildsDuringTest],
    ['updates', facts.updatesDuringTest || undefined],
  ] as const;
  const known = counts.map(([name, n]) => typeof n === 'number' && t(`pa.f.${name}`, { n }));
  return (
    <p className="remark prod-access-facts">
      <b>{t('pa.factsTitle')}</b>
      <br />
      {dotted(...known, !facts.feedback?.length && t('pa.f.noFeedback'))}
    </p>
  );
}
