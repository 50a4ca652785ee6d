import './ui/theme/theme.css'; // first: it says in which order the layers count
import { createRoot } from 'react-dom/client';
import { ForcedUpdateOverlay } from './settings/updates/forced-update-overlay.tsx';
import { CrashBoundary } from './ui/errors/crash-boundary.tsx';
import { startPage } from './ui/start-page.ts';
import { AppRoot } from './workspace/app-root.tsx';
import { startWorkspace } from './workspace/start-workspace.ts';
import { untilChatIsRead } from './workspace/until-chat-is-read.ts';

function draw(): void {
  const root = document.getElementById('root');
  if (!root) throw new Error('The page has no root element');
  createRoot(root).render(
    <>
      <CrashBoundary>
        <AppRoot />
      </CrashBoundary>
      <ForcedUpdateOverlay />
    </>,
  );
}

startPage();
startWorkspace();
// No `await` out here: what is loaded meanwhile imports from this module's file, and would wait for its end.
untilChatIsRead().then(draw);
