import './workspace.css';
import { useEffect, useState } from 'react';
import { LoginModal } from '../account/login-modal.tsx';
import type { SignIn } from '../account/use-auth.ts';
import { velmora } from '../common/bridge.ts';
import { LinkButton } from '../common/controls/button.tsx';
import { useT } from '../common/language/locale.ts';
import { Banner } from '../common/notices/notice.tsx';
import { workspaceMessages } from '../messages/workspace/workspace-messages.ts';
import { WelcomeScreen } from '../welcome/welcome-screen.tsx';
import { EmptyStart } from './empty-start.tsx';
import { Sidebar } from './sidebar.tsx';
import { useOnboarding } from './use-onboarding.ts';

/** Sidebar and ground, divided by hairlines and hung from one horizon. */
export function Workspace({ auth, expired }: SignIn) {
  const t = useT(workspaceMessages);
  const { flags, markWelcomed } = useOnboarding();
  const [version, setVersion] = useState<string>();
  const [loginOpen, setLoginOpen] = useState(false);
  useEffect(() => {
    velmora.getAppInfo().then((info) => setVersion(info.version));
  }, []);

  const openLogin = () => setLoginOpen(true);
  const signedOut = auth !== undefined && !auth.user;
  const isNew = auth !== undefined && flags?.welcomed === false;
  return (
    <>
      <div className="layout start" inert={isNew}>
        <Sidebar auth={auth} version={version} onLogin={openLogin} />
        <main>
          {auth && <EmptyStart />}
          {signedOut && expired && (
            <Banner live action={<LinkButton onClick={openLogin}>{t('auth.loginAgain')}</LinkButton>}>
              {t('auth.expiredNotice')}
            </Banner>
          )}
        </main>
      </div>
      {isNew && (
        <WelcomeScreen
          onStart={markWelcomed}
          onSkip={markWelcomed}
          onLogin={
            signedOut
              ? () => {
                  markWelcomed();
                  openLogin();
                }
              : undefined
          }
        />
      )}
      {auth && loginOpen && <LoginModal auth={auth} onClose={() => setLoginOpen(false)} />}
    </>
  );
}
