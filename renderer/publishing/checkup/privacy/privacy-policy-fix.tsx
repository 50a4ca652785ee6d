import { type FormEvent, useEffect, useState } from 'react';
import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import { velmora } from '../../../ui/bridge.ts';
import { Button, LinkButton } from '../../../ui/controls/button.tsx';
import { TextField } from '../../../ui/controls/field.tsx';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { useLatest } from '../../../ui/hooks/use-latest.ts';
import { makeJobs } from '../../../ui/jobs.ts';
import { useT } from '../../../ui/language/locale.ts';
import { Failure } from '../../../ui/notices/failure.tsx';
import { AtWork } from '../remedies/how-to.tsx';
import type { Remedy, RemedyProps } from '../remedy.ts';
import { PrivacyDraftDialog } from './privacy-draft-dialog.tsx';
import { savePrivacyDraft, usePrivacyDraft } from './privacy-drafts.ts';

const privacyJobs = makeJobs();

/** What an app made here does is known, so its policy is published at once; any other is drafted for review. */
const writePolicy = (projectId: string, tova: boolean): Promise<void> =>
  privacyJobs.run(projectId, async () => {
    if (tova) await velmora.publishPrivacy(projectId);
    else savePrivacyDraft(projectId, await velmora.publishPrivacyDraft(projectId), true);
  });

export function usePrivacyPolicyFix({ projectId, tova, disabled, onDone }: RemedyProps): Remedy {
  const t = useT(publishMessages);
  const job = privacyJobs.useJob(projectId);
  const { draft, open } = usePrivacyDraft(projectId);
  const [typing, setTyping] = useState(false);
  const latestOnDone = useLatest(onDone);
  const isFinished = job?.state === 'done';
  useEffect(() => {
    if (!isFinished) return;
    privacyJobs.forget(projectId);
    if (tova) latestOnDone.current();
  }, [isFinished, projectId, tova, latestOnDone]);

  const write = () => {
    setTyping(false);
    savePrivacyDraft(projectId, draft); // closed, but kept until there is another
    void writePolicy(projectId, tova);
  };
  const saveAddress = async (url: string) => {
    privacyJobs.forget(projectId);
    await velmora.publishPrivacy(projectId, url);
    setTyping(false);
    onDone();
  };
  const publish = async (text: string) => {
    await velmora.publishPrivacy(projectId, undefined, text);
    savePrivacyDraft(projectId, null);
    onDone();
  };

  return {
    actions:
      job?.state === 'running' ? (
        <AtWork>{t(tova ? 'pubb.privacy.generating' : 'pubb.privacy.drafting')}</AtWork>
      ) : (
        <>
          <LinkButton look="quiet" aria-expanded={typing} onClick={() => setTyping(!typing)}>
            {t('pubb.privacy.have')}
          </LinkButton>
          {draft ? (
            <>
              <LinkButton look="quiet" onClick={write}>
                {t('pubb.privacy.redo')}
              </LinkButton>
              <LinkButton onClick={() => savePrivacyDraft(projectId, draft, true)}>
                {t('pubb.privacy.openDraft')}
              </LinkButton>
            </>
          ) : (
            <LinkButton disabled={disabled} onClick={write}>
              {t('pubb.privacy.gen')}
            </LinkButton>
          )}
        </>
      ),
    panel: (
      <>
        {typing ? (
          <AddressForm save={saveAddress} />
        ) : (
          <small>{t(tova ? 'pubb.privacy.genHint' : 'pubb.privacy.draftHint')}</small>
        )}
        {job?.state === 'failed' && <Failure error={job.error} />}
        {draft && open && (
          <PrivacyDraftDialog
            draft={draft}
            onEdit={(text) => savePrivacyDraft(projectId, { ...draft, text }, true)}
            onCancel={() => savePrivacyDraft(projectId, draft)}
            onRedo={write}
            onPublish={publish}
          />
        )}
      </>
    ),
  };
}

function AddressForm({ save }: { save: (url: string) => Promise<void> }) {
  const t = useT(publishMessages);
  const [url, setUrl] = useState('');
  const { run, busy, error } = useAction(save);
  const isBlank = !url.trim();
  const submit = (event: FormEvent) => {
    event.preventDefault();
    void run(url.trim());
  };
  return (
    <>
      <form className="check-form" noValidate onSubmit={submit}>
        <TextField
          type="url"
          autoFocus
          aria-label={t('pubb.privacy.have')}
          placeholder="https://"
          value={url}
          onChange={(event) => setUrl(event.target.value)}
        />
        <Button
          type="submit"
          busy={busy}
          title={isBlank ? t('pubb.privacy.invalid') : undefined}
          disabled={isBlank}
        >
          {t('pubb.privacy.save')}
        </Button>
      </form>
      <Failure error={error} />
    </>
  );
}
