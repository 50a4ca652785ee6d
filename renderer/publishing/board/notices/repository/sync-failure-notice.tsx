import './repository.css';
import type { MergeSide } from '../../../../../shared/bridge/areas/git.ts';
import { publishMessages } from '../../../../../shared/messages/publish/publish-messages.ts';
import { velmora } from '../../../../ui/bridge.ts';
import { Button, LinkButton } from '../../../../ui/controls/button.tsx';
import { UserError } from '../../../../ui/errors/friendly-error.ts';
import { useAction } from '../../../../ui/hooks/use-action.ts';
import { useT } from '../../../../ui/language/locale.ts';
import { confirm } from '../../../../ui/modal/confirm.tsx';
import { Failure } from '../../../../ui/notices/failure.tsx';
import type { SyncFailure } from '../../state/board-work.ts';
import { RepoAccessHelp } from './repo-access-help.tsx';

interface SyncFailureNoticeProps {
  failure: SyncFailure;
  projectId: string;
  repoUrl?: string;
  disabled: boolean;
  /** Stores the token and tries again. */
  onToken(token: string): void;
}

/** Why the repository's code couldn't be pulled, and the way out. */
export function SyncFailureNotice({
  failure: { message, conflict, needToken, retry },
  ...place
}: SyncFailureNoticeProps) {
  const t = useT(publishMessages);
  return (
    <div className="stack pubb-repush">
      <Failure error={message} />
      <div className="stack indented">
        {conflict ? (
          <SyncConflictChoice
            files={conflict}
            projectId={place.projectId}
            disabled={place.disabled}
            retry={retry}
          />
        ) : needToken ? (
          <RepoAccessHelp {...place} retry={retry} />
        ) : (
          <div className="acts">
            <Button disabled={place.disabled} onClick={() => retry()}>
              {t('pubb.syncRetry')}
            </Button>
          </div>
        )}
      </div>
    </div>
  );
}

const listedAtMost = 5;

interface SyncConflictChoiceProps {
  files: readonly string[];
  projectId: string;
  disabled: boolean;
  retry(): unknown;
}

function SyncConflictChoice({ files, projectId, disabled, retry }: SyncConflictChoiceProps) {
  const t = useT(publishMessages);
  const resolve = useAction(async (side: MergeSide) => {
    const { ok, message } = await velmora.gitResolve(projectId, side);
    if (!ok) throw new UserError(message);
    retry();
  });
  async function keepLocal(): Promise<void> {
    const keep = t('pubb.useLocal');
    if (await confirm({ title: keep, body: t('pubb.useLocalHint'), ok: keep })) resolve.run('ours');
  }
  return (
    <>
      <ul>
        {files.slice(0, listedAtMost).map((file) => (
          <li key={file}>
            <code>{file}</code>
          </li>
        ))}
        {files.length > listedAtMost && (
          <li className="muted">{t('pubb.conflictMore', { n: files.length - listedAtMost })}</li>
        )}
      </ul>
      <p className="muted">{t('pubb.useRepoHint')}</p>
      <div className="acts">
        <Button look="primary" busy={resolve.busy} disabled={disabled} onClick={() => resolve.run('theirs')}>
          {t('pubb.useRepo')}
        </Button>
        <LinkButton disabled={disabled || resolve.busy} onClick={keepLocal}>
          {t('pubb.useLocal')}
        </LinkButton>
      </div>
      <Failure error={resolve.error} />
    </>
  );
}
