import '../../../ui/lists/lines.css';
import './review-login.css';
import { type ChangeEvent, useState } from 'react';
import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import type { ReleaseDraft } from '../../../../shared/records/publishing/release-workflow.ts';
import { makeFormEdits, useFormEdits } from '../../../release/draft/form-edits.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { Radios } from '../../../ui/controls/choices.tsx';
import { TextArea, TextField } from '../../../ui/controls/field.tsx';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { Icon } from '../../../ui/icons/icon.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { Failure } from '../../../ui/notices/failure.tsx';
import { DraftWait } from '../listing/sections/draft-wait.tsx';
import { usePendingSave } from '../listing/state/pending-saves.ts';
import { useReleaseDraft } from '../listing/state/use-release-draft.ts';
import {
  canSaveReviewLogin,
  type ReviewLoginForm,
  reviewLoginFormOf,
  withReviewLogin,
} from './review-login.ts';

const loginEdits = makeFormEdits<ReviewLoginForm>({
  name: 'reviewLogin',
  texts: ['notes', 'beta', 'what'],
});

interface ReviewLoginCardProps {
  projectId: string;
  disabled: boolean;
  /** The code seems to have a sign-in. */
  likely?: boolean;
  sharedAccount: boolean;
  /** The screen's filled button is another one. */
  quiet?: boolean;
  onSaved(draft: ReleaseDraft): unknown;
}

/** How a reviewer gets into the app, for both stores, and what TestFlight tells the testers. */
export function ReviewLoginCard({
  projectId,
  disabled,
  likely,
  sharedAccount,
  quiet,
  onSaved,
}: ReviewLoginCardProps) {
  const t = useT(publishMessages);
  const draft = useReleaseDraft(projectId);
  const asSaved = draft.value && reviewLoginFormOf(draft.value);
  const { form, changes, dirty, set, forget } = useFormEdits(loginEdits, projectId, asSaved);
  const [wasSaved, setWasSaved] = useState(false);
  const save = useAction(async () => {
    const written = await draft.update((now) => withReviewLogin(now, { ...changes, need: form?.need }));
    forget();
    setWasSaved(true);
    await onSaved(written);
    return true;
  });
  const complete = form !== undefined && canSaveReviewLogin(form);
  usePendingSave(projectId, t('pubb.login.title'), dirty ? { ...save, disabled: !complete } : undefined);
  if (!form) return <DraftWait draft={draft} says={t('pubb.login.loading')} />;

  const fieldsDisabled = disabled || save.busy;
  const field = (name: Exclude<keyof ReviewLoginForm, 'need'>) => ({
    value: form[name],
    disabled: fieldsDisabled,
    onChange: ({ target }: ChangeEvent<HTMLInputElement | HTMLTextAreaElement>) =>
      set({ [name]: target.value }),
  });
  const exact = { autoComplete: 'off', spellCheck: false };
  return (
    <section className="pubb-login-card" aria-label={t('pubb.login.title')}>
      <div>
        <h4>{t('pubb.login.title')}</h4>
        <p className="muted">{t('pubb.login.shared')}</p>
      </div>
      <div className="acts" role="radiogroup" aria-label={t('pubb.login.title')}>
        <Radios
          value={form.need}
          choices={[
            { value: 'yes', label: t('pubb.login.yes') },
            { value: 'no', label: t('pubb.login.no') },
          ]}
          disabled={fieldsDisabled}
          onChange={(need) => set({ need })}
        />
      </div>
      {form.need === 'no' && likely && <p className="wanted">{t('pubb.login.noButLikely')}</p>}
      {form.need === 'yes' && (
        <>
          <div className="pubb-login-account">
            <TextField label={t('pubb.login.username')} {...exact} {...field('username')} />
            <TextField label={t('pubb.login.password')} type="password" {...exact} {...field('password')} />
          </div>
          <p className="remark">{t('pubb.login.hint')}</p>
        </>
      )}
      <TextArea
        rows={2}
        label={t('pubb.login.notes')}
        placeholder={t('pubb.login.notesHint')}
        {...field('notes')}
      />
      <h4>{t('pubb.review.testersTitle')}</h4>
      <TextArea
        rows={2}
        label={t('pubb.review.beta')}
        placeholder={t('pubb.review.betaHint')}
        {...field('beta')}
      />
      <TextArea
        rows={2}
        label={t('pubb.review.what')}
        placeholder={t('pubb.review.whatHint')}
        {...field('what')}
      />
      <p className="remark">
        {t('pubb.review.contact')} {t(sharedAccount ? 'pubb.review.contactShared' : 'pubb.review.contactOwn')}
      </p>
      <Failure error={save.error} />
      <div className="acts">
        <Button
          look={quiet ? 'plain' : 'primary'}
          size={quiet ? 'small' : 'normal'}
          busy={save.busy}
          disabled={disabled || !complete}
          onClick={save.run}
        >
          {t('pubb.login.save')}
        </Button>
        {wasSaved && !dirty && (
          <span className="all-well" role="status">
            <Icon name="tick" />
            {t('pubb.login.saved')}
          </span>
        )}
      </div>
    </section>
  );
}
