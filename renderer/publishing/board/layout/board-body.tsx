import { useRef } from 'react';
import { usePublishFocusOpen } from '../../../release/board/publish-focus.ts';
import { hasMobileTarget, isFocusLayout } from '../../rules/builds/board-layout.ts';
import type { BoardContext } from '../board-context.ts';
import { MobileFocusList } from '../focus/mobile-focus-list.tsx';
import { WebsiteBoard } from '../website/website-board.tsx';
import { BoardFlow } from './board-flow.tsx';
import { BoardNotices } from './board-notices.tsx';
import { BoardRelease, ReleaseAfterTest } from './board-release.tsx';
import { BoardAccounts, BoardCheckup, BoardFolds, BoardSettings } from './board-settings.tsx';
import { BoardAccountPanel } from './board-store-panel.tsx';
import { FixBanner, fixLeads } from './fix-banner.tsx';

export function BoardBody({ c }: { c: BoardContext }) {
  return (
    <>
      {c.acct && c.props.loggedIn && <BoardAccountPanel c={c} />}
      <BoardNotices c={c} />
      <Layout c={c} />
    </>
  );
}

function Layout({ c }: { c: BoardContext }) {
  if (isFocusLayout(c.board)) return <FocusLayout c={c} />;
  if (hasMobileTarget(c.board)) return <OpenLayout c={c} />;
  return <WebsiteBoard key={String(c.props.loggedIn)} c={c} />;
}

function FocusLayout({ c }: { c: BoardContext }) {
  return (
    <MobileFocusList
      c={c}
      flow={<BoardFlow c={c} web="skip" />}
      webFlow={<BoardFlow c={c} web="only" />}
      release={<BoardRelease c={c} />}
      settings={<BoardSettings c={c} />}
      fixTop={
        fixLeads(c) && (
          <div className="pubb-notices">
            <FixBanner c={c} />
          </div>
        )
      }
    />
  );
}

/** For an app that can only be built for one system. */
function OpenLayout({ c }: { c: BoardContext }) {
  const settings = useRef<HTMLDivElement>(null);
  usePublishFocusOpen(c.props.project.id, (key) => {
    if (key === 'settings') settings.current?.scrollIntoView({ behavior: 'smooth', block: 'start' });
  });
  return (
    <div className="pubb-open">
      <BoardFlow c={c} />
      <ReleaseAfterTest c={c} />
      <div className="lines" ref={settings}>
        <BoardAccounts c={c} />
        <BoardCheckup c={c} />
        <BoardFolds c={c} />
      </div>
    </div>
  );
}
