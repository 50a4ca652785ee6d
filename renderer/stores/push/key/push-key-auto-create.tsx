import { type ReactNode, useState } from 'react';
import { Button } from '../../../common/controls/button.tsx';
import { Fold } from '../../../common/controls/fold.tsx';
import { SpinnerLine } from '../../../common/controls/tide.tsx';
import { useAction } from '../../../common/hooks/use-action.ts';
import { useT } from '../../../common/language/locale.ts';
import { pushKeyMessages } from '../../../messages/push-key/push-key-messages.ts';
import { Failure } from '../../../publishing/pieces/notices.tsx';
import type { PushPiece } from '../push-state.ts';
import { useIsShown } from '../while-pending.ts';
import { createPushKey } from './create-push-key.ts';

type PushKeyAutoCreateProps = PushPiece & { teamId?: string; manual: ReactNode };

export function PushKeyAutoCreate({ projectId, teamId, manual, onState }: PushKeyAutoCreateProps) {
  const t = useT(pushKeyMessages);
  const isShown = useIsShown();
  const [inBrowser, setInBrowser] = useState(false);
  const [refusal, setRefusal] = useState('');
  const [byHand, setByHand] = useState(false);
  const create = useAction(async () => {
    setInBrowser(false);
    setRefusal('');
    const answer = await createPushKey(projectId, { teamId, isShown, onBrowser: () => setInBrowser(true) });
    if (!answer) return;
    if (answer.status === 'ready') return onState(answer.state);
    if (answer.status === 'failed') setByHand(true);
    setRefusal(answer.status === 'canceled' ? t('autoCanceled') : answer.error || t('autoFailed'));
  });
  if (create.busy)
    return (
      <div className="ipush-auto" role="status">
        <SpinnerLine>{t(inBrowser ? 'autoBrowser' : 'autoWorking')}</SpinnerLine>
      </div>
    );
  return (
    <div className="ipush-auto">
      <p className="muted">{t('autoIntro')}</p>
      <div className="acts">
        <Button look="soft" onClick={create.run}>
          {t('autoBtn')}
        </Button>
      </div>
      <Failure error={create.error || refusal} />
      <Fold
        className="ipush-manual"
        summary={t('autoHaveFile')}
        open={byHand}
        onToggle={({ currentTarget }) => setByHand(currentTarget.open)}
      >
        {manual}
      </Fold>
    </div>
  );
}
