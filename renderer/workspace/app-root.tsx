import { useInsertionEffect, useLayoutEffect, useState } from 'react';
import { firstFrameId, needsAccount } from '../../shared/bridge/start-state.ts';
import { LoginGate } from '../account/login/login-gate.tsx';
import { workspaceMessages } from '../messages/workspace/workspace-messages.ts';
import { ReleaseChoiceHost } from '../stores/listing/choices/release-choice-host.tsx';
import { useT } from '../ui/language/locale.ts';
import { ConfirmHost } from '../ui/modal/confirm.tsx';
import { useStore } from '../ui/store.ts';
import { TooltipLayer } from '../ui/tooltip/tooltip-layer.tsx';
import { offerComposerFocus } from './sending/focus-composer.ts';
import { session } from './state/session.ts';
import { Workspace } from './workspace.tsx';

/** The whole window. */
export function AppRoot() {
  const t = useT(workspaceMessages);
  const { auth, expired } = useStore(session);
  // Before anything is measured: as it goes, the whole page gets its styles anew.
  useInsertionEffect(() => document.getElementById(firstFrameId)?.remove(), []);
  const [gateOpen, setGateOpen] = useState(false);
  // Opens with the state, but closes only when the sign-in has ended: its last step may still fail.
  if (auth && needsAccount(auth) && !gateOpen) setGateOpen(true);
  useLayoutEffect(() => {
    if (!gateOpen) offerComposerFocus();
  }, [gateOpen]);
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
