import { memo } from 'react';
import type { AssistantMessage } from '../../../../shared/records/chat-message.ts';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { classes } from '../../../ui/controls/classes.ts';
import { dateTimeLabel } from '../../../ui/labels/dates.ts';
import { useLocale, useT } from '../../../ui/language/locale.ts';
import { isStoppedMarker, localizeStoppedMarker } from '../../../ui/language/stopped-marker.ts';
import { useStore } from '../../../ui/store.ts';
import { ReplyFiles } from '../../files/reply-files.tsx';
import { clearPreviewErrors, viewPreview } from '../../preview/preview-actions.ts';
import { focusComposer } from '../../sending/focus-composer.ts';
import { openUsage } from '../../state/dialogs.ts';
import { endpoint } from '../../state/endpoint.ts';
import { useIsBroughtIn } from '../../state/products.ts';
import { isSignedIn, session } from '../../state/session.ts';
import { Shots } from '../attached.tsx';
import { ActionCard } from '../cards/action-card.tsx';
import { BriefCard } from '../cards/brief-card.tsx';
import { ToolSummary } from '../cards/tool-summary.tsx';
import { TurnStatusCard } from '../cards/turn-status-card.tsx';
import { ReplyActions } from '../reply/reply-actions.tsx';
import { ReplyBody } from '../reply/reply-body.tsx';
import { keptReplyText } from '../reply/reply-text.ts';
import { answer } from './answer.ts';
import { FoldLink, type RowProps, sideClass } from './message-row.tsx';
import { RollbackLink } from './rollback-link.tsx';

interface AssistantRowProps extends RowProps<AssistantMessage> {
  /** Nothing follows it and no turn runs: only then can it be acted on. */
  last: boolean;
  /** The project can go back to it; `hinted` is the one that the coach points at. */
  rollback?: 'offered' | 'hinted';
}

export const AssistantRow = memo(function AssistantRow(row: AssistantRowProps) {
  const t = useT(workspaceMessages);
  const locale = useLocale();
  const { message, side, fold, last, shots = [] } = row;
  const text = localizeStoppedMarker(message.text, locale);
  const collapsed = fold === 'collapsed';
  if (isStoppedMarker(text) && !message.tools?.length) {
    return (
      <article
        className={classes('msg assistant msg-stopped', last && 'msg-stopped-last')}
        data-mid={message.id}
      >
        {text}
      </article>
    );
  }
  return (
    <article
      className={classes('msg assistant', collapsed && 'collapsed', sideClass(side))}
      data-mid={message.id}
    >
      {!collapsed && <Report {...row} />}
      <ReplyBody text={text} collapsed={collapsed} />
      <FoldLink {...row} />
      <Proposals {...row} />
      {!collapsed && <Shots shots={shots} alt={t('chat.shotAlt')} />}
      {!collapsed && <ReplyFiles text={text} madeFiles={message.madeFiles} endpointId={message.endpointId} />}
      <ReplyFoot {...row} />
    </article>
  );
});

function Report({ message, last }: AssistantRowProps) {
  const t = useT(workspaceMessages);
  const signedIn = useStore(session, isSignedIn);
  const isBroughtIn = useIsBroughtIn();
  const errors = useStore(endpoint, (now) => (last ? now?.previewErrors : undefined));
  return (
    <div className="report">
      {message.tools?.length ? <ToolSummary tools={message.tools} /> : null}
      {message.unchanged && <small className="muted">{t('chat.unchanged')}</small>}
      {message.turnOutcome && !message.sha && <small className="muted">{t('chat.notSaved')}</small>}
      <TurnStatusCard
        message={message}
        last={last}
        errors={errors ?? []}
        onSend={isBroughtIn ? undefined : (text) => answer(message, text)}
        onView={isBroughtIn ? undefined : viewPreview}
        onUsage={signedIn ? openUsage : undefined}
        onDismissErrors={clearPreviewErrors}
      />
    </div>
  );
}

/** What the reply asks of the person. */
function Proposals({ message, last }: AssistantRowProps) {
  const t = useT(workspaceMessages);
  const { id, ask, action, brief } = message;
  const start = async () => (await import('../../builds/confirm-chat-action.ts')).confirmChatAction(message);
  return (
    <>
      {ask && <p className="ask-q">{ask.question}</p>}
      {action && <ActionCard id={id} action={action} onConfirm={last ? start : undefined} />}
      {(brief?.status === 'draft' || brief?.status === 'confirmed') && (
        <BriefCard
          brief={brief}
          canAct={last}
          onConfirm={() => answer(message, t('brief.confirm'))}
          onEdit={focusComposer}
        />
      )}
    </>
  );
}

function ReplyFoot({ message, fold, rollback }: AssistantRowProps) {
  const { id, endpointId = '', createdAt, rating } = message;
  // A message that only this window knows can be neither saved nor rated.
  const text = fold === 'collapsed' || !endpointId ? '' : keptReplyText(message);
  return (
    <ReplyActions projectId={endpointId} messageId={id} text={text} createdAt={createdAt} rating={rating}>
      <time dateTime={createdAt}>{dateTimeLabel(createdAt)}</time>
      {rollback && <RollbackLink message={message} hinted={rollback === 'hinted'} />}
    </ReplyActions>
  );
}
