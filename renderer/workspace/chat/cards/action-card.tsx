import './cards.css';
import type { ChatAction } from '../../../../shared/records/chat-message.ts';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { useBuildRequestState } from '../../../publishing/builds/requests/build-requests.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { classes } from '../../../ui/controls/classes.ts';
import { useT } from '../../../ui/language/locale.ts';
import { Pill } from '../../../ui/lists/marks.tsx';
import { type ActionState, settleAction, useActionState } from './action-states.ts';

interface ActionCardProps {
  /** The message that proposes it. */
  id: string;
  action: ChatAction;
  /** Missing when the step can't be started from here. */
  onConfirm?: () => void;
}

/** A step that Tova proposes and only the person may start. */
export function ActionCard({ id, action, onConfirm }: ActionCardProps) {
  const t = useT(workspaceMessages);
  const state = useActionState(id);
  const outcome = useBuildRequestState(id);
  const { kind, platform, reason } = action;
  const isOnlyOpened = kind === 'build_store_submit' && outcome !== 'started';
  const waits = platform ? 'action.opening' : 'action.openedOnly';
  return (
    <section className={classes('action-card', state && 'done')}>
      <header>
        <b>{t('action.title')}</b>
        {state && <ActionStatePill action={action} state={state} isOnlyOpened={isOnlyOpened} />}
      </header>
      <p>{t(kind === 'build_store_submit' && platform ? `action.${kind}.${platform}` : `action.${kind}`)}</p>
      {reason && <p className="muted">{reason}</p>}
      {isOnlyOpened && outcome && (
        <p className="muted" role="status">
          {t(outcome === 'waiting' ? waits : `action.notStarted.${outcome}`)}
        </p>
      )}
      {onConfirm && !state && (
        <footer>
          <Button
            look="primary"
            size="small"
            onClick={() => {
              settleAction(id, 'confirmed');
              onConfirm();
            }}
          >
            {t('action.confirm')}
          </Button>
          <Button look="ghost" size="small" onClick={() => settleAction(id, 'dismissed')}>
            {t('action.dismiss')}
          </Button>
          <small>{t(kind === 'publish_web' ? 'action.hint' : 'action.hintApp')}</small>
        </footer>
      )}
    </section>
  );
}

function ActionStatePill({
  action,
  state,
  isOnlyOpened,
}: {
  action: ChatAction;
  state: ActionState;
  isOnlyOpened: boolean;
}) {
  const t = useT(workspaceMessages);
  if (state === 'dismissed') return <Pill>{t('action.dismissed')}</Pill>;
  if (isOnlyOpened) return <Pill>{t('action.opened')}</Pill>;
  return (
    <Pill tone="success">
      {t(action.kind === 'build_store_submit' ? 'action.started' : 'action.confirmed')}
    </Pill>
  );
}
