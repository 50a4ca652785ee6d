import { useRef } from 'react';
import { usePublishFocusOpen } from '../../release/board/publish-focus.ts';
import { useBoard } from './board-context.ts';
import { hasMobileTarget, isFocusLayout } from './board-layout.ts';
import { BoardNotices } from './notices/board-notices.tsx';
import { MobileFocusList } from './now/mobile-focus-list.tsx';
import { BoardAccounts, BoardCheckup, BoardFolds } from './settings/board-settings.tsx';
import { BoardFlow } from './steps/board-flow.tsx';
import { ReleaseAfterTest } from './steps/board-release.tsx';
import { BoardAccountPanel } from './steps/board-store-panel.tsx';
import { WebsiteBoard } from './website/website-board.tsx';

export function BoardBody() {
  const { accountSetup, loggedIn } = useBoard();
  return (
    <>
      {accountSetup && loggedIn && <BoardAccountPanel />}
      <BoardNotices />
      <Layout />
    </>
  );
}

function Layout() {
  const { board, loggedIn } = useBoard();
  if (isFocusLayout(board)) return <MobileFocusList />;
  if (hasMobileTarget(board)) return <OpenLayout />;
  return <WebsiteBoard key={String(loggedIn)} />;
}

/** For an app that can only be built for one system. */
function OpenLayout() {
  const { project } = useBoard();
  const settings = useRef<HTMLDivElement>(null);
  usePublishFocusOpen(project.id, (key) => {
    if (key === 'settings') settings.current?.scrollIntoView({ behavior: 'smooth', block: 'start' });
  });
  return (
    <div className="pubb-open">
      <BoardFlow />
      <ReleaseAfterTest />
      <div className="lines" ref={settings}>
        <BoardAccounts />
        <BoardCheckup />
        <BoardFolds />
      </div>
    </div>
  );
}
