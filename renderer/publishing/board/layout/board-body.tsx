import { useRef } from 'react';
import { usePublishFocusOpen } from '../../../release/board/publish-focus.ts';
import { hasMobileTarget, isFocusLayout } from '../../rules/builds/board-layout.ts';
import { useBoard } from '../board-context.ts';
import { MobileFocusList } from '../focus/mobile-focus-list.tsx';
import { WebsiteBoard } from '../website/website-board.tsx';
import { BoardFlow } from './board-flow.tsx';
import { BoardNotices } from './board-notices.tsx';
import { ReleaseAfterTest } from './board-release.tsx';
import { BoardAccounts, BoardCheckup, BoardFolds } from './board-settings.tsx';
import { BoardAccountPanel } from './board-store-panel.tsx';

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
