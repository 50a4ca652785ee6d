import { useEffect, useState } from 'react';
import type { AuthState } from '../../shared/bridge/areas/account.ts';
import { LoginGate } from '../account/login/login-gate.tsx';
import { useT } from '../common/language/locale.ts';
import { ConfirmHost } from '../common/modal/confirm.tsx';
import { useStore } from '../common/store.ts';
import { TooltipLayer } from '../common/tooltip/tooltip-layer.tsx';
import { workspaceMessages } from '../messages/workspace/workspace-messages.ts';
import { ReleaseChoiceHost } from '../stores/release/choices/release-choice-host.tsx';
import { startWorkspace } from './start-workspace.ts';
import { session } from './state/session.ts';
import { Workspace } from './workspace.tsx';

/** With a model of their own, people may work without an account. */
const needsAccount = (auth?: AuthState) => auth !== undefined && !auth.user && auth.llmRoute !== 'local';

/** The whole window. */
export function AppRoot() {
  const t = useT(workspaceMessages);
  const { auth, expired } = useStore(session);
  useEffect(startWorkspace, []);
  const [gateOpen, setGateOpen] = useState(false);
  // Opens with the state, but closes only when the sign-in has ended: its last step may still fail.
  if (needsAccount(auth) && !gateOpen) setGateOpen(true);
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
