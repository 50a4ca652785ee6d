import './repository.css';
import { useState } from 'react';
import { publishMessages } from '../../../../../shared/messages/publish/publish-messages.ts';
import type { BoardReport, FixPushResult } from '../../../../../shared/records/publishing/publish-board.ts';
import { velmora } from '../../../../ui/bridge.ts';
import { Button, LinkButton } from '../../../../ui/controls/button.tsx';
import { friendlyError } from '../../../../ui/errors/friendly-error.ts';
import { useT } from '../../../../ui/language/locale.ts';
import { confirm } from '../../../../ui/modal/confirm.tsx';
import { Failure } from '../../../../ui/notices/failure.tsx';
import { Says } from '../../../../ui/signs/sign.tsx';
import { fixBranchState } from '../../../fixes/fix-branch-state.ts';
import { changeWork } from '../../state/board-work.ts';
import { RepoTokenForm } from './repo-token-form.tsx';

interface UnpushedFixesProps {
  board: BoardReport;
  projectId: string;
  disabled: boolean;
  /** Reads the board again. */
  onDone(): unknown;
}

/** The agent's fixes that lie on branches of this computer only. */
export function UnpushedFixes({ board, projectId, disabled, onDone }: UnpushedFixesProps) {
  const t = useT(publishMessages);
  const [working, setWorking] = useState<string>();
  const [result, setResult] = useState<FixPushResult>();

  async function workOn(branch: string, work: () => Promise<FixPushResult | undefined>): Promise<void> {
    setWorking(branch);
    setResult(undefined);
    changeWork(projectId, { fixed: undefined }); // how its first push went is past
    setResult(
      await work().catch((failure) => ({
        branch,
        outcome: 'failed' as const,
        error: friendlyError(failure),
      })),
    );
    await onDone();
    setWorking(undefined);
  }
  const send = (branch: string, token?: string) =>
    workOn(branch, () => velmora.publishRepush(projectId, branch, token));
  async function discard(branch: string, what: string): Promise<void> {
    const question = {
      title: t('pubb.unpushed.discardConfirm', { what }),
      ok: t('pubb.unpushed.discardOk'),
      danger: true,
    };
    if (await confirm(question))
      workOn(branch, () => velmora.publishDiscardFix(projectId, branch).then(() => undefined));
  }

  // That the last branch was pushed is still worth saying.
  if (board.unpushedFixes.length === 0 && result?.outcome !== 'pushed') return null;
  const hasRepository = board.source.origin === 'repo';
  const isOff = disabled || working !== undefined;
  return (
    <div className="stack airy pubb-repush">
      {board.unpushedFixes.map((branch) => {
        const { item, state } = fixBranchState(board, branch);
        const what = item?.title ?? t('pubb.unpushed.someFix');
        const title = {
          unsent: t('pubb.unpushed.repo', { what }),
          mended: t('pubb.unpushed.local', { what }),
          left: t('pubb.tovaFix.partial', { title: what }),
        }[state];
        const note = hasRepository && (
          <>
            {item && item.status !== 'fail' && <p>{t('pubb.unpushed.notNeeded')}</p>}
            {t('pubb.unpushed.branch')} <code>{branch}</code>
          </>
        );
        return (
          <Says key={branch} sign={state === 'mended' ? 'passed' : 'due'} title={title} note={note}>
            {hasRepository && (
              <Button look="primary" busy={working === branch} disabled={isOff} onClick={() => send(branch)}>
                {t('pubb.repush')}
              </Button>
            )}
            <LinkButton look="danger" disabled={isOff} onClick={() => discard(branch, what)}>
              {t('pubb.unpushed.discard')}
            </LinkButton>
          </Says>
        );
      })}
      {result?.outcome === 'pushed' && (
        <Says sign="passed" title={t('pubb.repushed', { branch: result.branch })} />
      )}
      {result?.outcome === 'failed' && (
        <Failure error={t('pubb.repushFailed', { branch: result.branch, error: result.error })} />
      )}
      {result?.outcome === 'failed' && result.needToken && (
        <RepoTokenForm disabled={isOff} onToken={(token) => send(result.branch, token)} />
      )}
    </div>
  );
}
