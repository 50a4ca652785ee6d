import './form.css';
import { LinkButton } from '../../common/controls/button.tsx';
import { Icon } from '../../common/icons/icon.tsx';
import { useT } from '../../common/language/locale.ts';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';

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
