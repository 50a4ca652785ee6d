import { memo, type ReactNode } from 'react';
import type { UserMessage } from '../../../../shared/records/chat-message.ts';
import { cutText } from '../../../../shared/text/cut-text.ts';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { LinkButton } from '../../../ui/controls/button.tsx';
import { classes } from '../../../ui/controls/classes.ts';
import { Icon } from '../../../ui/icons/icon.tsx';
import { dateTimeLabel } from '../../../ui/labels/dates.ts';
import { useT } from '../../../ui/language/locale.ts';
import { deleteExchange } from '../../conversation/delete-exchange.ts';
import { endpointLabelKey } from '../../products/endpoint-kind.ts';
import { pickedLabel, splitPicked } from '../../sending/picked-context.ts';
import { FileChip, Shots } from '../attached.tsx';
import { detectFixRequest } from '../cards/detected-fix.ts';
import { FixRequestBubble } from '../cards/fix-request-bubble.tsx';
import { FoldLink, type RowProps, sideClass } from './message-row.tsx';

interface UserRowProps extends RowProps<UserMessage> {
  /** `waits` while something else keeps the chat from being changed. */
  deletion?: 'offered' | 'waits' | 'running';
}

export const UserRow = memo(function UserRow({ deletion, ...row }: UserRowProps) {
  const t = useT(workspaceMessages);
  const { message, side, fold, shots = [] } = row;
  const { id, text, author, steer, changeScope, createdAt, files = [] } = message;
  const collapsed = fold === 'collapsed';
  const request = detectFixRequest(text);
  return (
    <article
      className={classes('msg user', collapsed && 'collapsed', sideClass(side, changeScope))}
      data-mid={id}
      data-text={cutText(text, 60)}
    >
      <header className="when">
        {deletion && !steer && (
          <LinkButton
            look="quiet"
            className="msg-delete"
            title={t('chat.deleteHint')}
            aria-busy={deletion === 'running'}
            disabled={deletion !== 'offered'}
            onClick={() => deleteExchange(message)}
          >
            {t(deletion === 'running' ? 'chat.deleting' : 'chat.delete')}
          </LinkButton>
        )}
        {side && changeScope === 'both' && (
          <Tag title={t('workspace.msgEndpointTitle', { endpoint: t(endpointLabelKey(side)) })}>
            {t('workspace.scope.both')}
          </Tag>
        )}
        {author && <span className="cut">{author}</span>}
        {steer && <Tag>{t('steer.tag')}</Tag>}
        <time dateTime={createdAt}>{dateTimeLabel(createdAt)}</time>
      </header>
      {text && (
        <div className="said">
          {request ? (
            <FixRequestBubble text={text} request={request} />
          ) : (
            <OwnWords text={text} collapsed={collapsed} />
          )}
          <FoldLink {...row} />
        </div>
      )}
      {!collapsed && <Shots shots={shots} alt={t('composer.imageAlt')} />}
      {files.length > 0 && (
        <div className="shots">
          {files.map((file) => (
            <FileChip key={file.path || file.name} {...file} />
          ))}
        </div>
      )}
    </article>
  );
});

function OwnWords({ text, collapsed }: { text: string; collapsed?: boolean }) {
  const t = useT(workspaceMessages);
  const { words, picked } = splitPicked(text);
  return (
    <>
      {picked && (
        <small className="about">
          <Icon name="pointer" />
          <span className="cut">{pickedLabel(picked, t)}</span>
        </small>
      )}
      <p className={classes(collapsed && 'md-collapsed')}>{words}</p>
    </>
  );
}

/** A message that has reached the running turn and is not stored yet. */
export function SteerBubble({ text }: { text: string }) {
  const t = useT(workspaceMessages);
  return (
    <article className="msg user steer">
      <header className="when">
        <Tag>{t('steer.tag')}</Tag>
      </header>
      <div className="said">
        <OwnWords text={text} />
      </div>
    </article>
  );
}

const Tag = (tag: { title?: string; children: ReactNode }) => <span className="scope" {...tag} />;
