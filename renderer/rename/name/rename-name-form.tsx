import { type FormEvent, useId, useState } from 'react';
import { renameMessages } from '../../messages/rename/rename-messages.ts';
import { CountedField } from '../../stores/app-store/pieces/fields.tsx';
import { velmora } from '../../ui/bridge.ts';
import { Button } from '../../ui/controls/button.tsx';
import { useAction } from '../../ui/hooks/use-action.ts';
import { useT } from '../../ui/language/locale.ts';
import { Failure } from '../../ui/notices/failure.tsx';
import type { RenameJob } from '../job/rename-job.ts';
import { useNameTaken } from './use-name-taken.ts';

interface RenameNameFormProps {
  projectId: string;
  ascAppId?: string;
  /** The names it has now. */
  product: string;
  store: string;
  /** The names that were tried before. */
  job?: RenameJob;
  /** The product alone has been renamed. */
  onProduct(): void;
  onNext(store: string, short: string): void;
}

const longestName = 30;

export function RenameNameForm(props: RenameNameFormProps) {
  const { projectId, ascAppId, product, store, job, onProduct, onNext } = props;
  const t = useT(renameMessages);
  const group = useId();
  const [scope, setScope] = useState<'in' | 'out'>(job ? 'out' : 'in');
  const [typed, setTyped] = useState({ product, store: job?.store ?? store, short: job?.short ?? product });
  const field = (name: keyof typeof typed) => ({
    value: typed[name],
    onChange: (text: string) => setTyped({ ...typed, [name]: text }),
  });
  const [newProduct, newStore, newShort] = [typed.product.trim(), typed.store.trim(), typed.short.trim()];
  const taken = useNameTaken(newStore, store.trim(), ascAppId);
  const renameProduct = useAction(async () => {
    await velmora.renameProject(projectId, newProduct);
    onProduct();
  });
  const isNew = newStore !== store.trim() || newShort !== product;
  // The product's name, with which the short one begins, may be longer.
  const fits = newStore.length >= 2 && newShort && newShort.length <= longestName;
  const ready = scope === 'in' ? newProduct && newProduct !== product : fits && isNew && taken !== 'taken';
  const submit = (event: FormEvent) => {
    event.preventDefault();
    event.stopPropagation();
    if (scope === 'in') renameProduct.run();
    else onNext(newStore, newShort);
  };
  return (
    <form className="rename-phase" onSubmit={submit}>
      <div>
        {(['in', 'out'] as const).map((one) => (
          <label key={one} className="rename-row">
            <input type="radio" name={group} checked={scope === one} onChange={() => setScope(one)} />
            <b>{t(`rename.${one}`)}</b>
            <small>{t(`rename.${one}Sub`)}</small>
          </label>
        ))}
      </div>
      {scope === 'in' ? (
        <div className="stack">
          <CountedField label={t('rename.product')} max={60} {...field('product')} />
          <Failure error={renameProduct.error} />
        </div>
      ) : (
        <div className="stack">
          <div className="rename-names">
            <CountedField label={t('rename.store')} max={longestName} {...field('store')} />
            <CountedField label={t('rename.desk')} max={longestName} {...field('short')} />
          </div>
          <small className={`rename-taken ${taken === 'taken' ? 'error' : 'remark'}`} role="status">
            {taken && t(`rename.${taken}`, { name: newStore })}
          </small>
        </div>
      )}
      <footer className="modal-actions">
        <Button type="submit" look="primary" busy={renameProduct.busy} disabled={!ready}>
          {t(scope === 'in' ? 'rename.saveIn' : 'rename.next')}
        </Button>
      </footer>
    </form>
  );
}
