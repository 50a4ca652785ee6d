import { publishMessages } from '../../../shared/messages/publish/publish-messages.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import { PublishBoard } from '../../publishing/board/publish-board.tsx';
import { Button } from '../../ui/controls/button.tsx';
import { useT } from '../../ui/language/locale.ts';
import { useStore } from '../../ui/store.ts';
import { publishWebsite } from '../manage/open-manage.ts';
import { ChatToggleButton } from '../preview/toolbar/preview-toolbar.tsx';
import { boards, closeBoard, hasPreview } from '../state/boards.ts';
import { cloud } from '../state/cloud.ts';
import { openLogin } from '../state/dialogs.ts';
import { session, signedInUserId } from '../state/session.ts';
import { useBusy } from '../state/turns.ts';
import { askAgent } from './ask-agent.ts';

const requestLifeMs = 5000;

/** Joins the publish board to the workspace. */
export function BoardPane({ project }: { project: ProjectRecord }) {
  const t = useT(publishMessages);
  const userId = useStore(session, signedInUserId);
  const request = useStore(boards, (now) => now.request);
  const isNew = request?.id === project.id && Date.now() - request.n < requestLifeMs;
  const back = hasPreview(project) && (
    <Button look="ghost" size="small" icon="eye" onClick={() => closeBoard(project.id)}>
      {t('pubb.backPreview')}
    </Button>
  );
  return (
    <PublishBoard
      key={userId} // each account has a board of its own
      project={project}
      jump={isNew ? request : undefined}
      chatToggle={<ChatToggleButton />}
      switcher={back || undefined}
      loggedIn={userId !== undefined}
      sharedFrom={useStore(cloud, (now) => now.sharedFrom[project.id])}
      chatBusy={useBusy()}
      onLogin={openLogin}
      onGoLive={() => publishWebsite(project.id)}
      onAsk={(prompt) => askAgent(project, prompt)}
    />
  );
}
