import '../../../ui/lists/lines.css';
import type { ChangeEvent } from 'react';
import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import type { ReleaseDraft } from '../../../../shared/records/publishing/release-workflow.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { Radios } from '../../../ui/controls/choices.tsx';
import { TextArea, TextField } from '../../../ui/controls/field.tsx';
import { Icon } from '../../../ui/icons/icon.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { Failure } from '../../../ui/notices/failure.tsx';
import { DraftWait } from '../listing/sections/draft-wait.tsx';
import { usePendingSave } from '../listing/state/pending-saves.ts';
import type { ReviewLoginForm } from './review-login.ts';
import { useReviewLoginForm } from './use-review-login-form.ts';
import './review-login.css';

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
  const { draft, form, dirty, set, busy, error, saved, complete, save } = useReviewLoginForm(
    projectId,
    onSaved,
  );
  usePendingSave(
    projectId,
    t('pubb.login.title'),
    dirty ? { busy, disabled: !complete, run: save } : undefined,
  );
  if (!form) return <DraftWait draft={draft} says={t('pubb.login.loading')} />;

  const fieldsDisabled = disabled || busy;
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
      <Failure error={error} />
      <div className="acts">
        <Button
          look={quiet ? 'plain' : 'primary'}
          size={quiet ? 'small' : 'normal'}
          busy={busy}
          disabled={disabled || !complete}
          onClick={save}
        >
          {t('pubb.login.save')}
        </Button>
        {saved && (
          <span className="all-well" role="status">
            <Icon name="tick" />
            {t('pubb.login.saved')}
          </span>
        )}
      </div>
    </section>
  );
}
