import './form.css';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { LinkButton } from '../../ui/controls/button.tsx';
import { Icon } from '../../ui/icons/icon.tsx';
import { useT } from '../../ui/language/locale.ts';

/** The products that the cloud holds and this computer doesn't. */
export interface InCloud {
  count: number;
  onOpenCloud: () => void;
}

export function CloudLink({ count, onOpenCloud }: InCloud) {
  const t = useT(workspaceMessages);
  if (count === 0) return null;
  return (
    <LinkButton className="cloud-link" onClick={onOpenCloud}>
      <Icon name="cloud" size={14} />
      {t('newProject.restoreTitle', { count })}
      <Icon name="arrow" size={12} />
    </LinkButton>
  );
}
