import '../manage/unpublished-nudge.css';
import { useEffect } from 'react';
import { publishMessages } from '../../../shared/messages/publish/publish-messages.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import { useBoardNudges } from '../../publishing/news/use-board-nudges.ts';
import { Button } from '../../ui/controls/button.tsx';
import { useT } from '../../ui/language/locale.ts';
import { patch } from '../../ui/store.ts';
import { boards } from '../state/boards.ts';
import { openBoardBuild, useBoardShown } from './open-board.ts';

/** In the chat: a build or a submission has ended while the board was closed. */
export function BoardNudge({ project }: { project: ProjectRecord }) {
  const t = useT(publishMessages);
  const { nudge } = useBoardNudges(project.id, !useBoardShown());
  useEffect(() => {
    patch(boards, { nudged: nudge !== undefined });
    return () => patch(boards, { nudged: false });
  }, [nudge]);
  if (!nudge) return null;
  return (
    <aside className="unpublished st-changed" role="status">
      <i className="tide" />
      <div>{t(nudge.key)}</div>
      <Button size="small" onClick={() => openBoardBuild(project, nudge.os)}>
        {t('pubn.go')}
      </Button>
    </aside>
  );
}
