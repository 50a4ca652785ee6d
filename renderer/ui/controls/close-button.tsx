import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { useT } from '../language/locale.ts';
import { type ButtonProps, IconButton } from './button.tsx';

/** Closes what it stands in. */
export function CloseButton(button: Pick<ButtonProps, 'onClick' | 'disabled'>) {
  const t = useT(workspaceMessages);
  return <IconButton icon="x" size="small" title={t('common.close')} {...button} />;
}
