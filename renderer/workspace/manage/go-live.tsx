import { useEffect } from 'react';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import { useT } from '../../common/language/locale.ts';
import { useStore } from '../../common/store.ts';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { GoLiveDialog } from '../../publishing/go-live/go-live-dialog.tsx';
import { loadBoardPane } from '../builds/board-place.tsx';
import { hasPublishBoard, openBoardBuild } from '../builds/open-board.ts';
import { publishStatus, statusKeys } from '../cloud/status/publish-status.ts';
import { cloud } from '../state/cloud.ts';
import { openLogin } from '../state/dialogs.ts';
import { productOf } from '../state/products.ts';
import { isSignedIn, session } from '../state/session.ts';
import { openManage, publishWebsite, showGoLive } from './open-manage.ts';

export function GoLive({ endpoint }: { endpoint: ProjectRecord }) {
  const t = useT(workspaceMessages);
  const info = useStore(cloud, (now) => now.cloudStatus[endpoint.id]);
  const status = publishStatus(endpoint, info);
  useEffect(() => {
    if (hasPublishBoard(endpoint)) loadBoardPane(); // it is the likely next step
  }, [endpoint]);
  return (
    <GoLiveDialog
      endpoint={endpoint}
      other={productOf(endpoint).endpoints.length > 1}
      loggedIn={useStore(session, isSignedIn)}
      state={status === 'live' || status === 'changed' ? status : 'draft'}
      packageStatus={t(statusKeys[status])}
      info={info}
      onClose={() => showGoLive(false)}
      onLogin={openLogin}
      board={hasPublishBoard(endpoint)}
      onPackage={(os) => {
        showGoLive(false);
        if (hasPublishBoard(endpoint)) openBoardBuild(endpoint, os);
        else openManage();
      }}
      onWeb={() => publishWebsite(endpoint.id)}
    />
  );
}
