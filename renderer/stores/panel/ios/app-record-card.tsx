import { useState } from 'react';
import type { AppStoreBlock, AscAppProposal } from '../../../../shared/records/publishing/submission.ts';
import { ascMissingState } from '../../../../shared/release/submissions.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { velmora } from '../../../ui/bridge.ts';
import { Button, LinkButton } from '../../../ui/controls/button.tsx';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { useT } from '../../../ui/language/locale.ts';
import { Failure } from '../../../ui/notices/failure.tsx';
import { Says } from '../../../ui/signs/sign.tsx';

interface CardProps {
  projectId: string;
  block: AppStoreBlock;
  disabled: boolean;
  onStart(): Promise<void>;
  onDismiss(): void;
}

/** App Store Connect doesn't know the app yet: the cloud registers it, or the person does from here. */
export function AppRecordCard({ onStart, ...card }: CardProps) {
  async function startAgain() {
    await velmora.submitCancelAuto(card.projectId, 'ios').catch(() => {}); // the new submission takes its place
    await onStart();
  }
  const { asc } = card.block;
  if (asc) return <AscSelfCreateCard {...card} asc={asc} onStart={startAgain} />;
  return <AscMissingCard {...card} onStart={startAgain} />;
}

function AscMissingCard({ block, disabled, onStart, onDismiss }: CardProps) {
  const t = useT(releaseMessages);
  const [hidden, setHidden] = useState(false);
  const setUp = ascMissingState(block);
  if (!setUp || (setUp.locksSubmit && hidden)) return null;
  return (
    <Says sign={setUp.spinner ? 'working' : 'failed'} title={t(setUp.text)}>
      {setUp.retry && (
        <Button look="primary" disabled={disabled} onClick={onStart}>
          {t('submit.retry')}
        </Button>
      )}
      <LinkButton look="quiet" onClick={setUp.locksSubmit ? () => setHidden(true) : onDismiss}>
        {t('store.blockedDismiss')}
      </LinkButton>
    </Says>
  );
}

function AscSelfCreateCard({
  projectId,
  block,
  asc,
  disabled,
  onStart,
}: CardProps & { asc: AscAppProposal }) {
  const t = useT(releaseMessages);
  const register = useAction(async () => {
    await velmora.storeAscCreate(projectId, { ...asc, bundleId: block.package });
    await onStart();
  });
  return (
    <>
      <Says
        sign={register.busy ? 'waiting' : 'due'}
        title={t(register.busy ? 'ios.selfAscBusy' : 'ios.selfAscIntro')}
      >
        <Button look="primary" busy={register.busy} disabled={disabled} onClick={() => register.run()}>
          {t(register.busy ? 'ios.selfAscRunning' : 'ios.selfAscBtn')}
        </Button>
      </Says>
      <Failure error={register.error} />
    </>
  );
}
