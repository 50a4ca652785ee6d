import { LazyInspirationPanel } from '../../new-project/inspire/lazy-panel.tsx';
import { useStore } from '../../ui/store.ts';
import { focusComposer } from '../sending/focus-composer.ts';
import { openLogin } from '../state/dialogs.ts';
import { isSignedIn, session } from '../state/session.ts';
import { useBusy } from '../state/turns.ts';
import { ideaSearch, searchIdeas } from './idea-search.ts';
import { sendIdeaResult } from './send-idea-result.ts';

/** The button that was pressed goes with the panel, so the composer takes the keyboard. */
const leaving = (action: () => void) => () => {
  action();
  focusComposer();
};

function signInInstead(): void {
  ideaSearch.reset();
  openLogin();
}

export function IdeaPanel() {
  return (
    <LazyInspirationPanel
      state={useStore(ideaSearch.state)}
      busy={useBusy()}
      needLogin={!useStore(session, isSignedIn)}
      onToggle={ideaSearch.toggle}
      onUse={leaving(() => sendIdeaResult(true))}
      onSkip={leaving(() => sendIdeaResult(false))}
      onClose={leaving(ideaSearch.reset)}
      onLogin={signInInstead}
      onResearch={searchIdeas}
    />
  );
}
