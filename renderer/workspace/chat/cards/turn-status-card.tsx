import './report.css';
import { useState } from 'react';
import type { AssistantMessage } from '../../../../shared/records/chat-message.ts';
import { turnMessages } from '../../../messages/turn/turn-messages.ts';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { Button, LinkButton } from '../../../ui/controls/button.tsx';
import { classes } from '../../../ui/controls/classes.ts';
import { Icon } from '../../../ui/icons/icon.tsx';
import { useT } from '../../../ui/language/locale.ts';
import type { PreviewError } from '../../state/endpoint.ts';
import { fixRequestLines } from './detected-fix.ts';
import { TurnDetails } from './turn-details.tsx';
import { type TurnStatus, turnStatus } from './turn-status.ts';

const turnStatusMarks = { done: 'tick', minor: 'alert', unfinished: 'x' } as const;

interface TurnStatusCardProps {
  message: AssistantMessage;
  /** Nothing follows the message and no turn runs. */
  last: boolean;
  /** Only those that came after this turn. */
  errors: readonly PreviewError[];
  /** Missing where the agent may only read. */
  onSend?: (text: string) => void;
  /** Missing where there is no preview. */
  onView?: () => void;
  onUsage?: () => void;
  onDismissErrors: () => void;
}

export function TurnStatusCard(card: TurnStatusCardProps) {
  const { message, last, errors, onDismissErrors } = card;
  const t = useT(workspaceMessages);
  const tt = useT(turnMessages);
  const [expanded, setExpanded] = useState(false);
  const status = turnStatus(message, errors.length);
  if (!status) return null;

  const compact = status !== 'unfinished';
  const detailed = expanded || !compact;
  const subLine = {
    done: tt('turn.doneSub'),
    minor: errors.length > 0 ? tt('turn.minorPreview', { count: errors.length }) : tt('turn.minorChecks'),
    unfinished: t(`recovery.${message.failureKind ?? 'unknown'}.hint`),
  }[status];
  return (
    <section
      className={classes('turn-status', `ts-${status}`, compact && 'ts-compact', detailed && 'open')}
      role="status"
    >
      <div className="verdict">
        <p>
          <Icon name={turnStatusMarks[status]} />
          <b>{tt(`turn.${status}`)}</b>
          {detailed && <span className="muted">{subLine}</span>}
        </p>
        <div className="ways">
          {last && !message.repairTimeout && (detailed || status === 'minor') && (
            <WayOn {...card} status={status} />
          )}
          {compact && (
            <LinkButton look="quiet" aria-expanded={expanded} onClick={() => setExpanded(!expanded)}>
              {expanded ? t('common.collapse') : `${tt('turn.details')} ›`}
            </LinkButton>
          )}
        </div>
      </div>
      {detailed && (
        <TurnDetails message={message} errors={errors} open={compact} onDismissErrors={onDismissErrors} />
      )}
    </section>
  );
}

/** The one thing to do about a verdict. */
function WayOn({ status, message, errors, onSend, ...on }: TurnStatusCardProps & { status: TurnStatus }) {
  const t = useT(workspaceMessages);
  const tt = useT(turnMessages);
  const button = (label: string, onClick: () => void) => (
    <Button look={status === 'unfinished' ? 'primary' : 'soft'} size="small" onClick={onClick}>
      {label}
    </Button>
  );
  const ask = (label: string, prompt: string) =>
    onSend &&
    button(label, () => {
      on.onDismissErrors();
      onSend(`${prompt}\n${fixRequestLines(message, errors)}`);
    });
  if (status === 'done') return on.onView && button(tt('turn.view'), on.onView);
  if (status === 'minor') {
    return ask(tt('turn.fix'), errors.length > 0 ? t('chat.fixPreviewPrompt') : tt('turn.fixMinorPrompt'));
  }
  const kind = message.failureKind ?? 'unknown';
  if (kind === 'quota') return on.onUsage && button(t('recovery.quota.action'), on.onUsage);
  if (kind === 'tooLong' || kind === 'filtered') return ask(t('chat.resume'), t('chat.resumePrompt'));
  return ask(kind === 'model' ? t('recovery.model.action') : tt('turn.fix'), t(`recovery.${kind}.prompt`));
}
