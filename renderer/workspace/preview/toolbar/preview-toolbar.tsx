import './toolbar.css';
import { type MouseEventHandler, type ReactNode, useRef } from 'react';
import type { WebFormat } from '../../../../shared/records/project.ts';
import { turnMessages } from '../../../messages/turn/turn-messages.ts';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { SettingsMenu } from '../../../settings/settings-menu.tsx';
import { Button } from '../../../ui/controls/button.tsx';
import { Segments } from '../../../ui/controls/choices.tsx';
import { onFirstClick } from '../../../ui/controls/input/first-click.ts';
import { useToolbarFold } from '../../../ui/hooks/use-toolbar-fold.ts';
import { Icon } from '../../../ui/icons/icon.tsx';
import type { IconName } from '../../../ui/icons/icon-set.ts';
import { LanguageMenu } from '../../../ui/language/language-menu.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { EscapeCloser } from '../../../ui/modal/escape-closer.tsx';
import { useStore } from '../../../ui/store.ts';
import { useSettingsEntries } from '../../account/settings-entries.ts';
import { EndpointTabs } from '../../products/endpoint-tabs.tsx';
import { useEndpoint } from '../../state/endpoint.ts';
import { useSelectedProduct } from '../../state/products.ts';
import { pane, setPreviewFull, toggleChat } from '../pane-layout.ts';
import {
  closeFileView,
  refreshPreview,
  restartPreview,
  setPicking,
  setViewport,
  togglePreview,
} from '../preview-actions.ts';
import { usePreviewStatus } from '../preview-status.ts';
import { DeviceMenu } from './device-menu.tsx';
import { MoreMenu, type PreviewPopup } from './more-menu.tsx';

const viewports: { value: WebFormat; label: string }[] = [
  { value: 'pc', label: 'PC' },
  { value: 'h5', label: 'H5' },
];

interface ToolbarProps {
  app: boolean;
  onPopup(popup: PreviewPopup): void;
  /** At the right end of the first row. */
  end?: ReactNode;
  /** The second row. */
  children: ReactNode;
}

export function PreviewToolbar({ app, onPopup, end, children }: ToolbarProps) {
  const t = useT(workspaceMessages);
  const full = useStore(pane, (now) => now.full);
  const hasUrl = Boolean(useEndpoint('preview')?.url);
  const viewport = useEndpoint('viewport') ?? 'pc';
  const fileView = useEndpoint('fileView');
  const head = useRef<HTMLDivElement>(null);
  useToolbarFold(head, 4);
  return (
    <div className="preview-toolbar">
      <div className="preview-head" ref={head}>
        {full ? <LeaveFullButton /> : <ChatToggleButton />}
        <RunButtons />
        {!app && !fileView && (
          <span title={t('preview.viewport')}>
            <Segments
              label={t('preview.viewport')}
              choices={viewports}
              value={viewport}
              onChange={setViewport}
            />
          </span>
        )}
        {hasUrl && !fileView && (app || viewport === 'h5') && <DeviceMenu app={app} />}
        <PickingButton />
        <MoreMenu onPopup={onPopup} />
        <span className="toolbar-spacer" />
        {end}
        {full && <FullTools />}
      </div>
      {!fileView && <SecondRow>{children}</SecondRow>}
    </div>
  );
}

function SecondRow({ children }: { children: ReactNode }) {
  const row = useRef<HTMLDivElement>(null);
  useToolbarFold(row, 3);
  return (
    <div className="preview-subrow" ref={row}>
      {children}
    </div>
  );
}

interface ToolProps {
  icon: IconName;
  title: string;
  /** Gives way when the row has no room. */
  label?: string;
  className?: string;
  disabled?: boolean;
  'aria-pressed'?: boolean;
  onClick: MouseEventHandler;
}

export function ToolButton({ icon, title, label, className = '', ...button }: ToolProps) {
  return (
    <Button
      look="ghost"
      size="small"
      className={label ? className : `only ${className}`}
      title={title}
      aria-label={label ?? title}
      {...button}
    >
      <Icon name={icon} size={16} />
      {label && <span className="tb-label">{label}</span>}
    </Button>
  );
}

export function ChatToggleButton() {
  const t = useT(turnMessages);
  const hidden = useStore(pane, ({ chatHidden }) => chatHidden);
  const title = t(hidden ? 'toolbar.chatShow' : 'toolbar.chatHide');
  return (
    <ToolButton
      icon={hidden ? 'showChat' : 'hideChat'}
      className="chat-toggle"
      title={title}
      aria-pressed={hidden}
      onClick={toggleChat}
    />
  );
}

function LeaveFullButton() {
  const t = useT(workspaceMessages);
  return (
    <Button look="soft" size="small" icon="shrink" onClick={() => setPreviewFull(false)}>
      {t('preview.collapse')}
    </Button>
  );
}

function RunButtons() {
  const t = useT(workspaceMessages);
  const tool = useT(turnMessages);
  const status = usePreviewStatus();
  const fileView = useEndpoint('fileView');
  if (status === 'stopped' || status === 'error') {
    return (
      <Button
        look="soft"
        size="small"
        icon="play"
        title={t('preview.startTitle')}
        onClick={onFirstClick(togglePreview)}
      >
        {tool('toolbar.start')}
      </Button>
    );
  }
  if (fileView) {
    return (
      <Button look="ghost" size="small" icon="back" onClick={closeFileView}>
        {t('preview.back')}
      </Button>
    );
  }
  return (
    <>
      <ToolButton
        icon="refresh"
        title={t('preview.refresh')}
        disabled={status !== 'ready'}
        onClick={refreshPreview}
      />
      {status === 'starting' ? (
        <ToolButton
          icon="power"
          title={tool('toolbar.stop')}
          label={t('common.stop')}
          onClick={onFirstClick(togglePreview)}
        />
      ) : (
        <ToolButton
          icon="power"
          className="restart-btn"
          title={t('preview.restartTitle')}
          label={t('preview.restart')}
          disabled={!status}
          onClick={restartPreview}
        />
      )}
    </>
  );
}

function PickingButton() {
  const t = useT(turnMessages);
  const stop = () => setPicking(false);
  if (!useEndpoint('picking')) return null;
  return (
    <Button
      look="soft"
      size="small"
      icon="pointer"
      className="pick-btn on"
      title={t('toolbar.picking')}
      onClick={stop}
    >
      <EscapeCloser onClose={stop} />
      <span className="tb-label">{t('toolbar.picking')}</span>
    </Button>
  );
}

/** What the sidebar offers while it is in sight. */
function FullTools() {
  const endpoints = useSelectedProduct()?.endpoints ?? [];
  return (
    <>
      <EndpointTabs endpoints={endpoints} currentId={useEndpoint('projectId')} />
      <LanguageMenu />
      <SettingsMenu {...useSettingsEntries()} />
    </>
  );
}
