import { useState } from 'react';
import { renameMessages } from '../../messages/rename/rename-messages.ts';
import { Button } from '../../ui/controls/button.tsx';
import { Check } from '../../ui/controls/field.tsx';
import { useAction } from '../../ui/hooks/use-action.ts';
import { useT } from '../../ui/language/locale.ts';
import { Failure } from '../../ui/notices/failure.tsx';
import type { RenameJob } from '../job/rename-job.ts';

/** A request for the chat: only the agent can tell where a screen means the app by its old name. */
export function RenameFindOldName({ job: { from, store, short } }: { job: RenameJob }) {
  const t = useT(renameMessages);
  const [website, setWebsite] = useState(false);
  const [copied, setCopied] = useState('');
  const request =
    t('rename.findPrompt', { from: from.join(' / '), store, short }) + (website ? t('rename.findWeb') : '');
  const copy = useAction(async () => {
    setCopied('');
    await navigator.clipboard.writeText(request);
    setCopied(request);
  });
  return (
    <div className="stack">
      <p>{t('rename.find')}</p>
      <div className="acts">
        <Button icon="copy" onClick={copy.run}>
          {t('rename.findBtn')}
        </Button>
        <Check checked={website} onChange={({ target }) => setWebsite(target.checked)}>
          {t('rename.findWebLabel')}
        </Check>
        <small role="status">{copied === request && t('rename.copied')}</small>
      </div>
      <Failure error={copy.error} />
    </div>
  );
}
