import { type SyntheticEvent, useRef, useState } from 'react';
import { workspaceMessages } from '../messages/workspace/workspace-messages.ts';
import { velmora } from '../ui/bridge.ts';
import { Button, LinkButton } from '../ui/controls/button.tsx';
import { TextField } from '../ui/controls/field.tsx';
import { onFirstClick } from '../ui/controls/input/first-click.ts';
import { useAction } from '../ui/hooks/use-action.ts';
import { useLoaded } from '../ui/hooks/use-loaded.ts';
import { useT } from '../ui/language/locale.ts';
import { Ledger, LedgerRow } from '../ui/lists/ledger.tsx';
import { ErrorNotice, Notice } from '../ui/notices/notice.tsx';
import { formatMemoryItems, parseMemoryItems } from './memory-items.ts';

/** The standing requests that Tova follows in every product. */
export function PersonalMemoryEditor({ loggedIn }: { loggedIn: boolean }) {
  const t = useT(workspaceMessages);
  return (
    <section className="personal-memory">
      <h4>{t('pmemory.title')}</h4>
      <small>{t('pmemory.hint')}</small>
      {loggedIn ? <MemoryItems /> : <p className="muted">{t('pmemory.needLogin')}</p>}
    </section>
  );
}

const readItems = async () => parseMemoryItems((await velmora.personalMemory()).markdown);

function MemoryItems() {
  const t = useT(workspaceMessages);
  const field = useRef<HTMLInputElement>(null);
  const [typed, setTyped] = useState('');
  const [dropped, setDropped] = useState<string[]>([]);
  const items = useLoaded('memory', readItems);
  // A save replaces the whole memory, and a running turn may have added to it since it was shown.
  const save = useAction(async (change: (now: string[]) => string[]) => {
    const answer = await velmora.personalMemory(formatMemoryItems(change(await readItems())));
    items.replace(parseMemoryItems(answer.markdown));
    setDropped(answer.dropped);
    return true;
  });

  const add = async (event: SyntheticEvent) => {
    event.preventDefault();
    const item = typed.trim();
    if (!item || !items.value) return;
    field.current?.focus(); // the button is off once the field is empty
    if (await save.run((now) => [...now, item])) setTyped((now) => (now === typed ? '' : now));
  };
  const remove = (item: string) => {
    field.current?.focus({ preventScroll: true }); // the pressed button is about to go
    save.run((now) => now.filter((other) => other !== item));
  };
  return (
    <>
      {items.value?.length === 0 && <p className="muted">{t('pmemory.empty')}</p>}
      <Ledger>
        {[...new Set(items.value)].map((item) => (
          <LedgerRow
            key={item}
            end={
              <LinkButton look="quiet" disabled={save.busy} onClick={onFirstClick(() => remove(item))}>
                {t('pmemory.delete')}
              </LinkButton>
            }
          >
            {item}
          </LedgerRow>
        ))}
      </Ledger>
      <form onSubmit={add}>
        <TextField
          ref={field}
          value={typed}
          maxLength={300}
          placeholder={t('pmemory.addPlaceholder')}
          aria-label={t('pmemory.addPlaceholder')}
          onChange={({ target }) => setTyped(target.value)}
        />
        <Button type="submit" disabled={save.busy || !items.value || !typed.trim()}>
          {t('pmemory.add')}
        </Button>
      </form>
      {dropped.length > 0 && (
        <Notice tone="danger" live>
          {t('pmemory.dropped')}
          {dropped.join(' / ')}
        </Notice>
      )}
      <ErrorNotice
        error={save.error || items.error}
        action={
          items.state === 'failed' && <LinkButton onClick={items.reload}>{t('usage.retry')}</LinkButton>
        }
      />
    </>
  );
}
