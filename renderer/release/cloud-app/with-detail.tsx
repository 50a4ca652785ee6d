import type { ReactNode } from 'react';
import { releaseMessages } from '../../messages/release/release-messages.ts';
import { LinkButton } from '../../ui/controls/button.tsx';
import { SpinnerLine } from '../../ui/controls/tide.tsx';
import { useT } from '../../ui/language/locale.ts';
import { Failure } from '../../ui/notices/failure.tsx';
import type { CloudAppState } from './use-cloud-app.ts';

/** Holds a panel's content back until the cloud has answered, and says so when it couldn't. */
export function WithDetail({ cloudApp, children }: { cloudApp: CloudAppState; children: ReactNode }) {
  const t = useT(releaseMessages);
  if (cloudApp.detail === undefined) {
    return (
      <div className="panel-loading">
        <SpinnerLine>{t('publish.loading')}</SpinnerLine>
      </div>
    );
  }
  return (
    <>
      <Failure error={cloudApp.loadError}>
        <LinkButton onClick={cloudApp.reload}>{t('publish.retry')}</LinkButton>
      </Failure>
      {children}
    </>
  );
}
