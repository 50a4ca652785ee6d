import { type ReactNode, useEffect } from 'react';
import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { usePublishFocusOpen } from '../../../release/board/publish-focus.ts';
import { dateTimeInText } from '../../../ui/labels/dates.ts';
import { useT } from '../../../ui/language/locale.ts';
import { passedText } from '../../checkup/check-list.tsx';
import { shownItems } from '../../checkup/shown-items.ts';
import { Deployments } from '../../website/deployment-history.tsx';
import { type Launch, useLaunch } from '../../website/launch/use-launch.ts';
import { WebsiteDomain } from '../../website/website-domain.tsx';
import { useBoard } from '../board-context.ts';
import { FocusRowItem } from '../now/focus-row-item.tsx';
import type { FocusRow } from '../now/focus-rows.ts';
import { useOpenRow } from '../now/use-open-row.ts';
import { BoardCheckup } from '../settings/board-settings.tsx';
import { RemoteActivityFold } from '../settings/remote-activity-fold.tsx';
import { WebsiteNow } from './website-now.tsx';

interface Row extends Omit<FocusRow, 'key'> {
  key: 'domain' | 'history' | 'check' | 'code';
  body: ReactNode;
  /** The body says what the row sums up. */
  repeats?: true;
}

/** The board of a website: what to do now, and how each part stands. */
export function WebsiteBoard() {
  const { project, loggedIn, board, canAct, act } = useBoard();
  const launch = useLaunch(project);
  const { reload } = launch.cloudApp;
  useEffect(() => {
    if (board.newCommits) void reload(); // the board has just asked the repository
  }, [board.newCommits, reload]);
  const { openKey, openItem, open, toggle } = useOpenRow<Row['key']>();
  usePublishFocusOpen(project.id, (key) => key === 'settings' && open('check'));
  const goLive = () => act({ kind: 'web' });
  const rows = [useDomainRow(launch, goLive), useCheckupRow(), useCodeRow(), useHistoryRow(launch)];
  return (
    <>
      <WebsiteNow {...launch} disabled={!canAct} onGoLive={goLive} />
      <ul className="focus-rows">
        {rows.map(
          (row) =>
            row && (
              <FocusRowItem
                key={row.key}
                ref={row.key === openKey ? openItem : undefined}
                row={row.repeats && row.key === openKey ? { ...row, sum: '' } : row}
                open={row.key === openKey}
                onToggle={() => toggle(row.key)}
              >
                {row.body}
              </FocusRowItem>
            ),
        )}
      </ul>
      {loggedIn && (
        <div className="pubb-open lines">
          <RemoteActivityFold projectId={project.id} tick={board} />
        </div>
      )}
    </>
  );
}

function useDomainRow({ cloudApp }: Launch, onGoLive: () => void): Row {
  const t = useT(releaseMessages);
  const { detail } = cloudApp;
  const { project, sharedFrom } = useBoard();
  const body = (
    <div className="stack">
      <WebsiteDomain projectId={project.id} {...{ cloudApp, sharedFrom, onGoLive }} />
    </div>
  );
  const domain = detail?.app.custom_domain;
  const sum = domain ?? t('publish.domainHint');
  const isAddress = Boolean(domain);
  return { key: 'domain', label: t('tab.domain'), sign: 'web', sum, isAddress, body, repeats: true };
}

function useHistoryRow({ cloudApp: { detail } }: Launch): Row | undefined {
  const t = useT(releaseMessages);
  const [last] = detail?.deployments ?? [];
  if (!detail || !last) return undefined;
  // How it ended is what the board says now.
  const sum = dateTimeInText(last.created_at);
  const body = <Deployments deployments={detail.deployments} />;
  return { key: 'history', label: t('tab.history'), sign: 'history', sum, body, repeats: true };
}

function useCheckupRow(): Row | undefined {
  const t = useT(publishMessages);
  const {
    board: { check },
    os,
  } = useBoard();
  if (!check) return undefined;
  const shown = shownItems(check.items, os);
  const n = shown.failures.length;
  return {
    key: 'check',
    label: t('pubb.checkTitle'),
    sign: n > 0 ? 'due' : 'passed',
    sum: n > 0 ? t('pubb.checkProblems', { n }) : passedText(shown, t),
    body: <BoardCheckup bare />,
    repeats: true,
  };
}

function useCodeRow(): Row | undefined {
  const t = useT(publishMessages);
  const { head } = useBoard().board;
  if (!head) return undefined;
  const body = (
    <>
      <p>{head.message}</p>
      <p className="remark">{`${head.sha.slice(0, 7)} · ${head.author}`}</p>
    </>
  );
  return { key: 'code', label: t('pubb.codeAt'), sign: 'code', sum: dateTimeInText(head.at), body };
}
