import { type KeyboardEvent, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import type { ProductGroup } from '../../../../shared/products/products.ts';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { isComposing } from '../../../ui/controls/input/is-composing.ts';
import { Icon } from '../../../ui/icons/icon.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { commitRename } from '../../products/commit-rename.ts';

/** The name in the head, and the field that takes its place while it is changed. */
export function ProductName({ product }: { product: ProductGroup }) {
  const t = useT(workspaceMessages);
  // The product that the renaming began with, whatever is selected when it ends.
  const [renaming, setRenaming] = useState<ProductGroup>();
  const pencil = useRef<HTMLButtonElement>(null);
  const typedBefore = useRef<Element>(null);
  const rename = () => {
    typedBefore.current = document.activeElement;
    setRenaming(product);
  };

  if (renaming) {
    const end = (name: string | undefined, byKey: boolean) => {
      if (name !== undefined) void commitRename(renaming, name);
      if (!byKey) return setRenaming(undefined);
      flushSync(() => setRenaming(undefined));
      const before = typedBefore.current;
      (before instanceof HTMLElement && before.isConnected ? before : pencil.current)?.focus();
    };
    return <NameField name={renaming.name} onEnd={end} />;
  }
  return (
    <div className="name">
      <h2 className="cut" title={t('chat.renameTitle')} onDoubleClick={rename}>
        {product.name}
      </h2>
      <button
        ref={pencil}
        type="button"
        title={t('chat.rename')}
        aria-label={t('chat.rename')}
        onClick={rename}
      >
        <Icon name="pencil" size={12} />
      </button>
    </div>
  );
}

interface NameFieldProps {
  name: string;
  /** Without a name when it was cancelled. */
  onEnd: (name: string | undefined, byKey: boolean) => void;
}

function NameField({ name, onEnd }: NameFieldProps) {
  const t = useT(workspaceMessages);
  // Taking the field away after a key makes it lose the focus too.
  const endedByKey = useRef(false);
  const press = (event: KeyboardEvent<HTMLInputElement>) => {
    if (isComposing(event.nativeEvent) || (event.key !== 'Enter' && event.key !== 'Escape')) return;
    event.preventDefault();
    endedByKey.current = true;
    onEnd(event.key === 'Enter' ? event.currentTarget.value : undefined, true);
  };
  return (
    <input
      className="input"
      aria-label={t('chat.rename')}
      defaultValue={name}
      maxLength={60}
      // biome-ignore lint/a11y/noAutofocus: the person has just asked for this field
      autoFocus
      onFocus={(event) => event.target.select()}
      onKeyDown={press}
      onBlur={(event) => endedByKey.current || onEnd(event.target.value, false)}
    />
  );
}
