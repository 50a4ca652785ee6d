import { releaseMessages } from '../../messages/release/release-messages.ts';
import { CloudSection } from '../../release/cloud-app/cloud-section.tsx';
import { useT } from '../../ui/language/locale.ts';
import { DeploymentHistory } from './deployment-history.tsx';
import { WebsiteDomain, type WebsiteDomainProps } from './website-domain.tsx';

/** What only the management of a website has: its domain, and how often it went live. */
export function WebsiteSections(website: WebsiteDomainProps) {
  const t = useT(releaseMessages);
  const { cloudApp } = website;
  const domain = cloudApp.detail?.app.custom_domain;
  return (
    <>
      <CloudSection cloudApp={cloudApp} title={t('tab.domain')} value={domain} open={Boolean(domain)}>
        <WebsiteDomain {...website} />
      </CloudSection>
      <DeploymentHistory cloudApp={cloudApp} />
    </>
  );
}
