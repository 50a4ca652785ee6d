import '../../pieces/pieces.css';
import { useMemo, useState } from 'react';
import { localeTags } from '../../../../shared/messages/languages.ts';
import { playCountryCodes } from '../../../../shared/records/publishing/store-choices.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { LinkButton } from '../../../ui/controls/button.tsx';
import { Check, TextField } from '../../../ui/controls/field.tsx';
import { Caret, Icon } from '../../../ui/icons/icon.tsx';
import { listed } from '../../../ui/labels/listed.ts';
import { useLocale, useT } from '../../../ui/language/locale.ts';
import { uniqueSorted } from '../draft-changes.ts';
import { marketsIn } from './market-search.ts';
import { seaQuickMarkets } from './market-tables.ts';

interface MarketProps {
  title: string;
  value: readonly string[];
  disabled?: boolean;
  onChange: (codes: string[]) => void;
}

function useMarkets() {
  const tag = localeTags[useLocale()];
  return useMemo(() => marketsIn(tag), [tag]);
}

export function MarketPicker({ title, value, disabled, onChange }: MarketProps) {
  const t = useT(releaseMessages);
  const markets = useMarkets();
  const [search, setSearch] = useState('');
  const [opened, setOpened] = useState<Record<string, boolean>>({ sea: true });
  const groups = useMemo(() => markets.search(search), [markets, search]);
  const add = (codes: readonly string[]) => onChange(uniqueSorted([...value, ...codes]));
  const remove = (codes: readonly string[]) =>
    onChange(uniqueSorted(value.filter((code) => !codes.includes(code))));

  return (
    <fieldset className="market-picker" disabled={disabled}>
      <legend>
        {title} <small className="muted">{t('markets.selected', { n: value.length })}</small>
      </legend>
      <div className="market-chips" aria-live="polite">
        {markets.sorted(value).map((code) => (
          <button
            key={code}
            type="button"
            className="market-chip"
            title={t('markets.remove')}
            onClick={() => remove([code])}
          >
            {markets.label(code)}
            <Icon name="x" size={10} />
          </button>
        ))}
        {!value.length && <p className="remark">{t('markets.none')}</p>}
      </div>
      <div className="acts market-quick">
        <LinkButton onClick={() => add(seaQuickMarkets)}>{t('markets.quickSea')}</LinkButton>
        <LinkButton onClick={() => add(playCountryCodes)}>
          {t('markets.quickAll', { n: playCountryCodes.length })}
        </LinkButton>
        {value.length > 0 && (
          <LinkButton look="quiet" onClick={() => onChange([])}>
            {t('markets.quickClear')}
          </LinkButton>
        )}
        <TextField
          type="search"
          aria-label={t('markets.search')}
          placeholder={t('markets.search')}
          value={search}
          onChange={({ target }) => setSearch(target.value)}
        />
      </div>
      {!groups.length && <p className="remark">{t('markets.noResults')}</p>}
      {groups.map(({ key, codes, found }) => {
        const chosen = codes.filter((code) => value.includes(code)).length;
        const open = Boolean(search.trim() || chosen || opened[key]);
        const whole = found.every((code) => value.includes(code));
        return (
          <div key={key} className="market-group">
            <button
              type="button"
              className="market-group-toggle"
              aria-expanded={open}
              onClick={() => setOpened({ ...opened, [key]: !open })}
            >
              <Caret open={open} />
              {t.built(`markets.group.${key}`)}
              <small className="muted">{chosen ? `${chosen}/${codes.length}` : codes.length}</small>
            </button>
            <LinkButton onClick={() => (whole ? remove : add)(found)}>
              {t(whole ? 'markets.groupClear' : 'markets.groupAll')}
            </LinkButton>
            {open && (
              <div className="release-ticks">
                {found.map((code) => (
                  <Check
                    key={code}
                    checked={value.includes(code)}
                    onChange={({ target }) => (target.checked ? add : remove)([code])}
                  >
                    <span>
                      {markets.label(code)} <small className="muted">{code}</small>
                    </span>
                  </Check>
                ))}
              </div>
            )}
          </div>
        );
      })}
    </fieldset>
  );
}

const mostNamed = 6;

/** One line, until the person wants to change it. */
export function MarketSummary({ note, ...picker }: MarketProps & { note?: string }) {
  const t = useT(releaseMessages);
  const markets = useMarkets();
  const { title, value, disabled, onChange } = picker;
  const [expanded, setExpanded] = useState(!value.length);
  const open = expanded || !value.length;
  return (
    <div className="market-choice stack">
      {open ? (
        <MarketPicker {...picker} />
      ) : (
        <p className="market-summary">
          <b>{title}</b> {listed(markets.sorted(value).slice(0, mostNamed).map(markets.label))}
          {value.length > mostNamed && ' …'}{' '}
          <span className="muted">({t('markets.selected', { n: value.length })})</span>{' '}
          <LinkButton disabled={disabled} onClick={() => setExpanded(true)}>
            {t('markets.edit')}
          </LinkButton>
          {note && <small className="remark market-summary-note">{note}</small>}
        </p>
      )}
      {value.includes('CN') && (
        <p className="wanted" role="status">
          {t('markets.cnUnavailable')}{' '}
          <LinkButton disabled={disabled} onClick={() => onChange(value.filter((code) => code !== 'CN'))}>
            {t('markets.cnRemove')}
          </LinkButton>
        </p>
      )}
      {open && value.length > 0 && (
        <LinkButton onClick={() => setExpanded(false)}>{t('markets.collapse')}</LinkButton>
      )}
    </div>
  );
}
