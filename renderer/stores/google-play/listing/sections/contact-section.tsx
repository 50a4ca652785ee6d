import { releaseMessages } from '../../../../messages/release/release-messages.ts';
import { Button } from '../../../../ui/controls/button.tsx';
import { useT } from '../../../../ui/language/locale.ts';
import { useListing } from '../use-listing.ts';
import { ListingTextField } from './listing-text-field.tsx';

export function ContactSection() {
  const t = useT(releaseMessages);
  const wizard = useListing();
  const address = wizard.draft.listing.privacyUrl.trim();
  const noEmail = !wizard.draft.listing.supportEmail.trim();
  const hosted = wizard.workflow.hostedPrivacyUrl;
  return (
    <>
      <div className="stack">
        <ListingTextField field="privacyUrl" type="url" placeholder="https://" />
        {hosted && hosted !== address ? (
          <div className="acts">
            <Button size="small" onClick={() => wizard.editListing({ privacyUrl: hosted })}>
              {t('release.usePrivacyHosted')}
            </Button>
            <small>{hosted}</small>
          </div>
        ) : (
          <p className="remark">
            {hosted ? t('release.privacyHosted', { url: hosted }) : t('release.privacyUrlHelp')}
          </p>
        )}
        {!wizard.readOnly && (!address || address === hosted) && (
          <div className="acts">
            <Button size="small" disabled={wizard.isBusy || noEmail} onClick={wizard.makePrivacyPolicy}>
              {t(hosted ? 'release.regenPrivacy' : 'release.genPrivacy')}
            </Button>
            {noEmail && <small>{t('release.genPrivacyNeedEmail')}</small>}
          </div>
        )}
      </div>
      <ListingTextField field="supportEmail" type="email" />
    </>
  );
}
