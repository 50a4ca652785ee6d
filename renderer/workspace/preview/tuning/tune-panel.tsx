import { turnMessages } from '../../../messages/turn/turn-messages.ts';
import { Button, LinkButton } from '../../../ui/controls/button.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { EscapeCloser } from '../../../ui/modal/escape-closer.tsx';
import { ErrorNotice } from '../../../ui/notices/notice.tsx';
import type { TuneItem } from '../page/page-messages.ts';
import type { TuneValues } from './tune-state.ts';

interface TunePanelProps {
  items: readonly TuneItem[];
  values: TuneValues;
  /** How the last save went. */
  note: string;
  error: string;
  changed: boolean;
  onSet(key: string, value: number): void;
  onReset(): void;
  onSave(): void;
  onClose(): void;
}

export function TunePanel({ items, values, note, error, changed, ...calls }: TunePanelProps) {
  const t = useT(turnMessages);
  return (
    <div className="tune-panel" role="dialog" aria-label={t('tune.title')}>
      <EscapeCloser onClose={calls.onClose} />
      <header>
        <b>{t('tune.title')}</b>
        <small>{t('tune.hint')}</small>
      </header>
      <div className="tune-rows">
        {items.map((item) => (
          <TuneRow key={item.key} item={item} value={values[item.key] ?? item.value} onSet={calls.onSet} />
        ))}
      </div>
      <ErrorNotice error={error} />
      <footer>
        {note ? (
          <small role="status">{note}</small>
        ) : (
          <LinkButton look="quiet" disabled={!changed} onClick={calls.onReset}>
            {t('tune.reset')}
          </LinkButton>
        )}
        <Button look="primary" size="small" disabled={!changed} onClick={() => calls.onSave()}>
          {t('tune.save')}
        </Button>
      </footer>
    </div>
  );
}

function TuneRow({ item, value, onSet }: { item: TuneItem; value: number } & Pick<TunePanelProps, 'onSet'>) {
  const { key, label, min, max, step } = item;
  return (
    <label>
      <span>{label}</span>
      <input
        type="range"
        aria-label={label}
        {...{ min, max, step, value }}
        style={{ '--share': (value - min) / (max - min) }}
        onChange={(event) => onSet(key, event.target.valueAsNumber)}
      />
      <em>{value}</em>
    </label>
  );
}
