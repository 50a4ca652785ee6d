import { type ReactNode, useState } from 'react';
import { pushKeyMessages } from '../../../messages/push-key/push-key-messages.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { Fold } from '../../../ui/controls/fold.tsx';
import { SpinnerLine } from '../../../ui/controls/tide.tsx';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { useT } from '../../../ui/language/locale.ts';
import { Failure } from '../../../ui/notices/failure.tsx';
import { useIsShown } from '../../pieces/use-is-shown.ts';
import type { PushPiece } from '../push-state.ts';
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
      <div className="ipush-auto">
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
