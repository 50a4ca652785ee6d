import './panel.css';
import type { ReactNode } from 'react';
import { endpointMode } from '../../../shared/products/products.ts';
import { releaseMessages } from '../../messages/release/release-messages.ts';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { LinkButton } from '../controls/button.tsx';
import { classes } from '../controls/classes.ts';
import { CloseButton } from '../controls/close-button.tsx';
import { useT } from '../language/locale.ts';
import { Avatar } from '../lists/marks.tsx';
import { ModalFrame } from '../modal/modal.tsx';
import { useResizableModal } from '../modal/use-resizable-modal.tsx';
import { type DisabledReason, useDisabledReason } from '../tooltip/use-disabled-reason.ts';
import type { PanelFootProps, PanelProps } from './panel-props.ts';

interface PanelFrameProps extends Pick<PanelProps, 'project' | 'navigation' | 'foot' | 'onClose'> {
  /** It has sections for two columns. */
  wide?: boolean;
  status?: ReactNode;
  /** The work that keeps it open, and is the reason that its disabled controls give. */
  busy?: DisabledReason;
  /** Of work that goes on when the panel is closed. */
  disabledReason?: DisabledReason;
  children: ReactNode;
}

export function PanelFrame(frame: PanelFrameProps) {
  const { project, wide, status, navigation, busy, foot, onClose, children } = frame;
  const t = useT(releaseMessages);
  const resize = useResizableModal('product-panel', t('panel.resize'));
  const why = useDisabledReason(busy ?? frame.disabledReason);
  const title = t('panel.title', { name: project.name });
  return (
    <ModalFrame
      className={classes('product-panel hanging', wide && 'two-columns')}
      label={title}
      resize={resize}
      onClose={busy ? undefined : onClose}
    >
      <div data-why={why} className="panel">
        <header>
          <Avatar name={project.name} kind={endpointMode(project)} />
          <h3 className="cut">{title}</h3>
          {navigation}
          {status}
          <CloseButton disabled={busy !== undefined} onClick={onClose} />
        </header>
        <div className="panel-body">{children}</div>
        {foot && <PanelFoot {...foot} busy={busy !== undefined} />}
      </div>
    </ModalFrame>
  );
}

function PanelFoot({
  onReveal,
  onClearChat,
  onDelete,
  deleteLabel,
  busy,
}: PanelFootProps & { busy: boolean }) {
  const t = useT(releaseMessages);
  const chatText = useT(workspaceMessages);
  return (
    <footer className="panel-foot">
      <LinkButton look="quiet" title={t('panel.revealTitle')} onClick={onReveal}>
        {t('panel.reveal')}
      </LinkButton>
      <LinkButton
        look="quiet"
        disabled={busy || Boolean(onClearChat.blocked)}
        title={onClearChat.blocked ?? chatText('chat.clearTitleHint')}
        onClick={onClearChat}
      >
        {chatText('chat.clear')}
      </LinkButton>
      <LinkButton
        look="danger"
        disabled={busy || Boolean(onDelete.blocked)}
        title={onDelete.blocked}
        onClick={onDelete}
      >
        {deleteLabel ?? t('panel.delete')}
      </LinkButton>
    </footer>
  );
}
