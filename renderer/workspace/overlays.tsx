import { useLayoutEffect } from 'react';
import { LoginModal } from '../account/login/login-modal.tsx';
import { patch, useStore } from '../ui/store.ts';
import { WelcomeScreen } from '../welcome/welcome-screen.tsx';
import { AccountDialogs } from './account/account-dialogs.tsx';
import { CloudDialogs } from './cloud/cloud-dialogs.tsx';
import { CurrentHint } from './hints/current-hint.tsx';
import { markWelcomed } from './hints/mark-welcomed.ts';
import { ManageDialogs } from './manage/manage-dialogs.tsx';
import { ProductDialogs } from './products/product-dialogs.tsx';
import { focusComposer } from './sending/focus-composer.ts';
import { application } from './state/application.ts';
import { dialogs, openLogin } from './state/dialogs.ts';
import { products } from './state/products.ts';
import { session } from './state/session.ts';

/** Without a product the start page does the greeting, and who has one is greeted only when they ask for it again. */
export function useWelcomeShown(): boolean {
  const isNew = useStore(application, ({ onboarding }) => onboarding?.welcomed === false);
  const hasProducts = useStore(products, ({ projects }) => projects.length > 0);
  const authKnown = useStore(session, ({ auth }) => auth !== undefined);
  return isNew && hasProducts && authKnown;
}

/** Who was nowhere before the welcome begins in the chat after it, also when a dialog comes first. */
function useFocusAfter(welcomeShown: boolean): void {
  useLayoutEffect(() => {
    if (!welcomeShown) return;
    return () => {
      if (document.activeElement === document.body) focusComposer();
    };
  }, [welcomeShown]);
}

function welcomeAndCreate(): void {
  markWelcomed();
  patch(dialogs, { chooser: 'guided' });
}

function welcomeAndLogin(): void {
  markWelcomed();
  patch(dialogs, { restoreAfterLogin: true });
  openLogin();
}

/** What stands over the whole workspace. */
export function Overlays() {
  const { auth } = useStore(session);
  const loginOpen = useStore(dialogs, ({ login }) => login);
  const welcomeShown = useWelcomeShown();
  useFocusAfter(welcomeShown);
  return (
    <>
      <ProductDialogs />
      <ManageDialogs />
      <CloudDialogs />
      <AccountDialogs />
      {welcomeShown ? (
        <WelcomeScreen
          onStart={welcomeAndCreate}
          onSkip={markWelcomed}
          onLogin={auth?.user ? undefined : welcomeAndLogin}
        />
      ) : (
        <CurrentHint />
      )}
      {auth && loginOpen && <LoginModal auth={auth} onClose={() => patch(dialogs, { login: false })} />}
    </>
  );
}
