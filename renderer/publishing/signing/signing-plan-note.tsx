import './signing.css';
import { publishMessages } from '../../../shared/messages/publish/publish-messages.ts';
import type { AndroidSigning } from '../../../shared/records/product-code.ts';
import { useT } from '../../ui/language/locale.ts';
import { outsideAddresses } from '../../ui/links/outside-addresses.ts';
import { OutsideLink } from '../../ui/links/outside-links.tsx';

export function SigningPlanNote({ plan }: { plan: AndroidSigning }) {
  const t = useT(publishMessages);
  return (
    <div className="signing-plan">
      <b>{t(`pubs.plan.${plan}`)}</b>
      <p>{t(`pubs.planDesc.${plan}`)}</p>
      {plan === 'reset-upload-key' && <UploadKeyResetSteps />}
    </div>
  );
}

function UploadKeyResetSteps() {
  const t = useT(publishMessages);
  return (
    <>
      <ol className="numbered">
        {([1, 2, 3, 4, 5] as const).map((step) => (
          <li key={step}>{t(`pubs.reset.${step}`)}</li>
        ))}
      </ol>
      <OutsideLink href={outsideAddresses.appSigningHelpLink}>{t('pubs.reset.help')} ↗</OutsideLink>
    </>
  );
}
