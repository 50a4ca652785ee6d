import { releaseMessages } from '../../messages/release/release-messages.ts';
import type { CloudAppState } from '../../release/cloud-app/use-cloud-app.ts';
import { useT } from '../../ui/language/locale.ts';
import { CustomDomainSection } from './domain/custom-domain-section.tsx';

export interface WebsiteDomainProps {
  projectId: string;
  cloudApp: CloudAppState;
  /** The owner's name, on somebody else's project. */
  sharedFrom?: string;
  onGoLive: () => void;
}

export function WebsiteDomain({ projectId, cloudApp, sharedFrom: owner, onGoLive }: WebsiteDomainProps) {
  const t = useT(releaseMessages);
  if (owner) return <p className="muted">{t('domain.ownerOnly', { owner })}</p>;
  return (
    <CustomDomainSection
      projectId={projectId}
      published={Boolean(cloudApp.detail)}
      onApp={cloudApp.takeApp}
      onGoPublish={onGoLive}
    />
  );
}
