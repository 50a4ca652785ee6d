import './testflight.css';
import { useState } from 'react';
import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import { LinkButton } from '../../../ui/controls/button.tsx';
import { Caret } from '../../../ui/icons/icon.tsx';
import { QrCode } from '../../../ui/icons/qr-code.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { outsideAddresses } from '../../../ui/links/outside-addresses.ts';
import { OutsideLink } from '../../../ui/links/outside-links.tsx';
import { InstructionActs } from './instruction-acts.tsx';
import { installInstructions } from './tester-rules.ts';

interface InstallGuideProps {
  projectId: string;
  /** As testers see it in TestFlight. */
  appName: string;
  /** Some testers still have to accept the invitation to Apple's team. */
  pendingInvite: boolean;
}

export function TestflightInstallGuide({ projectId, appName, pendingInvite }: InstallGuideProps) {
  const t = useT(publishMessages);
  const [open, setOpen] = useState(false);
  return (
    <div className="stack">
      {/* One button for both ways, so that it keeps the keyboard. */}
      <div className="acts">
        {open && <b>{t('tfi.title')}</b>}
        <LinkButton className="tfi-toggle" aria-expanded={open} onClick={() => setOpen(!open)}>
          {!open && <Caret />}
          {t(open ? 'tfi.collapse' : 'tfi.toggle')}
        </LinkButton>
      </div>
      {open && (
        <div className="tfi">
          <div className="tfi-steps stack">
            <ol className="numbered">
              <li>
                {t('tfi.s1')}{' '}
                <OutsideLink href={outsideAddresses.testflightApp}>{t('tfi.open')} ↗</OutsideLink>
              </li>
              <li>{t('tfi.s2')}</li>
              <li>{t('tfi.s3', { app: appName })}</li>
            </ol>
            {pendingInvite && <p className="muted">{t('tfi.invite')}</p>}
            <InstructionActs
              projectId={projectId}
              mailLabel={t('tfi.mail')}
              text={installInstructions(appName, pendingInvite, t)}
            />
          </div>
          <figure className="tfi-qr">
            <QrCode text={outsideAddresses.testflightApp} alt="TestFlight" size={132} />
            <figcaption className="remark">{t('tfi.scan')}</figcaption>
          </figure>
        </div>
      )}
    </div>
  );
}
