import './workspace.css';
import { lazy } from 'react';
import { classes } from '../ui/controls/classes.ts';
import { patch, useStore } from '../ui/store.ts';
import { ChatColumn } from './chat/chat-column.tsx';
import { NoticeToast } from './chat/composer/notice-toast.tsx';
import { SpokenReply } from './chat/messages/spoken-reply.tsx';
import { useInCloud } from './cloud/restore/restorable.ts';
import { ExpiredBanner } from './expired-banner.tsx';
import { Overlays, useWelcomeShown } from './overlays.tsx';
import { usePaneLayout } from './preview/pane-layout.ts';
import { PreviewPane } from './preview/preview-pane.tsx';
import { openNewProject } from './products/open-new-project.ts';
import { Sidebar } from './sidebar/sidebar.tsx';
import { dialogs } from './state/dialogs.ts';
import { products, showStart } from './state/products.ts';
import { isSignedIn, session } from './state/session.ts';

// No fallback around it: what the window showed before stands until the page is there.
const StartPage = lazy(async () => ({ default: (await import('../new-project/start-page.tsx')).StartPage }));

/** Sidebar, conversation and product, divided by hairlines and hung from one horizon. */
export function Workspace() {
  const isStart = useStore(products, showStart);
  const loggedIn = useStore(session, isSignedIn);
  const inCloud = useInCloud();
  const { className, columns, full, chatHidden } = usePaneLayout();
  return (
    <>
      <div
        className={classes('layout', isStart ? 'start' : className)}
        style={isStart ? undefined : { gridTemplateColumns: columns }}
        inert={useWelcomeShown()}
      >
        <Sidebar />
        {isStart && (
          <main>
            <StartPage
              onCreated={openNewProject}
              inCloud={inCloud}
              loggedIn={loggedIn}
              onMigrate={() => patch(dialogs, { chooser: 'guided' })}
            />
            <ExpiredBanner />
          </main>
        )}
        {!isStart && <ChatColumn />}
        {!isStart && <PreviewPane />}
      </div>
      {(full || chatHidden) && <NoticeToast />}
      {!isStart && <SpokenReply />}
      <Overlays />
    </>
  );
}
