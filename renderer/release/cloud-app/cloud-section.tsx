import { releaseMessages } from '../../messages/release/release-messages.ts';
import { Icon } from '../../ui/icons/icon.tsx';
import { useT } from '../../ui/language/locale.ts';
import { PanelSection, type PanelSectionProps } from '../../ui/panel/panel-section.tsx';
import type { CloudAppState } from './use-cloud-app.ts';

interface CloudSectionProps extends PanelSectionProps {
  cloudApp: CloudAppState;
}

/** A section about what the cloud holds. What couldn't be read must not look like nothing, nor be acted on. */
export function CloudSection({ cloudApp, ...section }: CloudSectionProps) {
  const unread = useT(releaseMessages)('panel.unread');
  if (!cloudApp.isUnread) return <PanelSection {...section} />;
  return (
    <div className="panel-section fact-row">
      <Icon name="cloud" />
      <b>{section.title}</b>
      <small className="faint cut">{unread}</small>
    </div>
  );
}
