import { lazy, Suspense, useRef } from 'react';
import { usePublishFocusOpen } from '../../../stores/release/publish-focus.ts';
import { isFocusLayout } from '../../rules/builds/board-layout.ts';
import type { BoardContext } from '../board-context.ts';
import { MobileFocusList } from '../focus/mobile-focus-list.tsx';
import { BoardFlow } from './board-flow.tsx';
import { BoardNotices } from './board-notices.tsx';
import { BoardRelease, ReleaseAfterTest } from './board-release.tsx';
import { BoardAccounts, BoardCheckup, BoardFolds, BoardSettings } from './board-settings.tsx';
import { BoardAccountPanel } from './board-store-panel.tsx';
import { FixBanner, fixLeads } from './fix-banner.tsx';

const WebPublishPanel = lazy(async () => ({
  default: (await import('../../website/web-publish-panel.tsx')).WebPublishPanel,
}));

export function BoardBody({ c }: { c: BoardContext }) {
  return (
    <>
      {c.acct && c.props.loggedIn && <BoardAccountPanel c={c} />}
      <BoardNotices c={c} />
      {c.b.webOpen && <WebsitePanel c={c} />}
      {isFocusLayout(c.board) ? <FocusLayout c={c} /> : <OpenLayout c={c} />}
    </>
  );
}

function WebsitePanel({ c }: { c: BoardContext }) {
  const { project, loggedIn, cloudUrl, onLogin } = c.props;
  return (
    <Suspense>
      <WebPublishPanel
        mode="inline"
        project={{ ...project, mode: 'web', kind: 'web' }}
        loggedIn={loggedIn}
        cloudUrl={cloudUrl}
        onLogin={onLogin}
        onClose={() => {
          c.b.closeWeb();
          c.b.load();
        }}
      />
    </Suspense>
  );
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

/** For a website, or an app that can only be built for one system. */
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
