import { useRef } from 'react';
import { usePublishFocusOpen } from '../../release/board/publish-focus.ts';
import { useBoard } from './board-context.ts';
import { hasMobileTarget, isFocusLayout } from './board-layout.ts';
import { BoardNotices } from './notices/board-notices.tsx';
import { MobileFocusList } from './now/mobile-focus-list.tsx';
import { useFocusSide } from './now/use-focus-side.ts';
import { BoardCheckup, BoardFolds } from './settings/board-settings.tsx';
import { StoreAccountLine } from './settings/store-account-line.tsx';
import { BoardAccountPanel } from './steps/board-account-panel.tsx';
import { BoardFlow } from './steps/board-flow.tsx';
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

/** For an app that only Android can get. */
function OpenLayout() {
  const { project } = useBoard();
  const settings = useRef<HTMLDivElement>(null);
  const toSettings = () => settings.current?.scrollIntoView({ behavior: 'smooth', block: 'start' });
  usePublishFocusOpen(project.id, (key) => key === 'settings' && toSettings());
  const { run, isHeld } = useFocusSide(toSettings);
  return (
    <div className="pubb-open">
      <BoardFlow run={run} isHeld={isHeld} />
      <div className="lines" ref={settings}>
        <StoreAccountLine />
        <BoardCheckup />
        <BoardFolds />
      </div>
    </div>
  );
}
