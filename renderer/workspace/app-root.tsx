import { useT } from '../common/language/locale.ts';
import { ConfirmHost } from '../common/modal/confirm.tsx';
import { TooltipLayer } from '../common/tooltip/tooltip-layer.tsx';
import { workspaceMessages } from '../messages/workspace-messages.ts';
import { WelcomeScreen } from '../welcome/welcome-screen.tsx';

/** The whole window. */
export function AppRoot() {
  const t = useT(workspaceMessages);
  return (
    <>
      <WelcomeScreen onStart={() => {}} onSkip={() => {}} />
      <ConfirmHost cancelLabel={t('confirm.cancel')} />
      <TooltipLayer />
    </>
  );
}
