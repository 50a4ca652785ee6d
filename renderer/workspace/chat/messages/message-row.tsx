import { endpointMode } from '../../../../shared/products/products.ts';
import type { ChatMessage, ProductScope } from '../../../../shared/records/chat-message.ts';
import type { ProjectRecord } from '../../../../shared/records/project.ts';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { LinkButton } from '../../../ui/controls/button.tsx';
import { useT } from '../../../ui/language/locale.ts';
import type { ProductMessage } from '../../state/chat.ts';

/** What every stored message is drawn from. Each value stays the same while its message does, so few rows redraw. */
export interface RowProps<Message extends ChatMessage> {
  message: Message & ProductMessage;
  /** Its endpoint, in a product that has several. */
  side?: ProjectRecord;
  /** Only long messages can be folded. */
  fold?: 'collapsed' | 'expanded';
  onToggle: (id: string) => void;
  shots?: readonly string[];
}

export const sideClass = (side?: ProjectRecord, scope?: ProductScope): string | undefined =>
  side && `ep-${scope ?? endpointMode(side)}`;

export function FoldLink({ message, fold, onToggle }: RowProps<ChatMessage>) {
  const t = useT(workspaceMessages);
  if (!fold) return null;
  return (
    <LinkButton className="msg-fold" aria-expanded={fold === 'expanded'} onClick={() => onToggle(message.id)}>
      {t(fold === 'expanded' ? 'chat.collapse' : 'chat.expand')}
    </LinkButton>
  );
}
