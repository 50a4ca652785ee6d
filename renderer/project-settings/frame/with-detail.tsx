import type { ReactNode } from 'react';
import { LinkButton } from '../../common/controls/button.tsx';
import { SpinnerLine } from '../../common/controls/tide.tsx';
import { useT } from '../../common/language/locale.ts';
import { releaseMessages } from '../../messages/release/release-messages.ts';
import type { CloudAppState } from '../../publishing/pieces/hooks/use-cloud-app.ts';
import { Failure } from '../../publishing/pieces/notices.tsx';

/** Holds a panel's content back until the cloud has answered, and says so when it couldn't. */
export function WithDetail({ cloudApp, children }: { cloudApp: CloudAppState; children: ReactNode }) {
  const t = useT(releaseMessages);
  if (cloudApp.detail === undefined) {
    return (
      <div className="panel-loading" role="status">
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
