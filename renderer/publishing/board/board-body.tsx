import { useBoard } from './board-context.ts';
import { hasMobileTarget } from './board-layout.ts';
import { BoardNotices } from './notices/board-notices.tsx';
import { MobileFocusList } from './now/mobile-focus-list.tsx';
import { BoardAccountPanel } from './steps/board-account-panel.tsx';
import { WebsiteBoard } from './website/website-board.tsx';

export function BoardBody() {
  const { board, accountSetup, loggedIn } = useBoard();
  return (
    <>
      {accountSetup && loggedIn && <BoardAccountPanel />}
      <BoardNotices />
      {hasMobileTarget(board) ? <MobileFocusList /> : <WebsiteBoard key={String(loggedIn)} />}
    </>
  );
}
