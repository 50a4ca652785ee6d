import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { LinkButton } from '../../../ui/controls/button.tsx';
import { classes } from '../../../ui/controls/classes.ts';
import { onFirstClick } from '../../../ui/controls/input/first-click.ts';
import { useT } from '../../../ui/language/locale.ts';
import { splitPicked } from '../../sending/picked-context.ts';
import type { QueuedMessage } from '../../state/outbox.ts';

interface QueueCardProps {
  items: readonly QueuedMessage[];
  busy: boolean;
  onSendNow: () => void;
  onTakeBack: (item: QueuedMessage, toComposer: boolean) => void;
}

/** What was written while Tova works, and waits for its turn. */
export function QueueCard({ items, busy, onSendNow, onTakeBack }: QueueCardProps) {
  const t = useT(workspaceMessages);
  if (items.length === 0) return null;
  return (
    <section className="queue-card" aria-label={t('queue.title')}>
      <header>
        <i className={classes('queue-dot', busy && 'on')} />
        <span>{t(busy ? 'queue.title' : 'queue.titleIdle')}</span>
        <LinkButton onClick={onFirstClick(onSendNow)}>
          {t(busy ? 'queue.sendNow' : 'queue.sendNowIdle')}
        </LinkButton>
      </header>
      <ol>
        {items.map((item) => (
          <li key={item.id}>
            <QueuedContent {...item} />
            <LinkButton look="quiet" onClick={onFirstClick(() => onTakeBack(item, true))}>
              {t('queue.edit')}
            </LinkButton>
            <LinkButton look="quiet" onClick={onFirstClick(() => onTakeBack(item, false))}>
              {t('queue.withdraw')}
            </LinkButton>
          </li>
        ))}
      </ol>
    </section>
  );
}

function QueuedContent({ text, images = [] }: QueuedMessage) {
  return (
    <p>
      {images.map(({ name, mediaType, dataUrl }, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a queued message never changes
        <span key={place} className="queued-file" title={name}>
          {mediaType.startsWith('image/') ? <img src={dataUrl} alt={name} /> : name}
        </span>
      ))}
      {splitPicked(text).words}
    </p>
  );
}
