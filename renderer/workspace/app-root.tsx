import { useLayoutEffect, useState } from 'react';
import { firstFrameId, needsAccount } from '../../shared/bridge/start-state.ts';
import { LoginGate } from '../account/login/login-gate.tsx';
import { useT } from '../common/language/locale.ts';
import { ConfirmHost } from '../common/modal/confirm.tsx';
import { useStore } from '../common/store.ts';
import { TooltipLayer } from '../common/tooltip/tooltip-layer.tsx';
import { workspaceMessages } from '../messages/workspace/workspace-messages.ts';
import { ReleaseChoiceHost } from '../stores/release/choices/release-choice-host.tsx';
import { offerComposerFocus } from './sending/focus-composer.ts';
import { session } from './state/session.ts';
import { Workspace } from './workspace.tsx';

/** The whole window. */
export function AppRoot() {
  const t = useT(workspaceMessages);
  const { auth, expired } = useStore(session);
  useLayoutEffect(() => {
    document.getElementById(firstFrameId)?.remove();
    offerComposerFocus();
  }, []);
  const [gateOpen, setGateOpen] = useState(false);
  // Opens with the state, but closes only when the sign-in has ended: its last step may still fail.
  if (auth && needsAccount(auth) && !gateOpen) setGateOpen(true);
  return (
    <>
      {auth && gateOpen ? (
        <LoginGate auth={auth} expired={expired} onDone={() => setGateOpen(false)} />
      ) : (
        <Workspace />
      )}
      <ConfirmHost cancelLabel={t('confirm.cancel')} />
      <ReleaseChoiceHost />
      <TooltipLayer />
    </>
  );
}
