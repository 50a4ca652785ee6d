import './checkup.css';
import { useState } from 'react';
import { publishMessages } from '../../../shared/messages/publish/publish-messages.ts';
import type { StorePlatform } from '../../../shared/records/product-code.ts';
import type { CheckItem, CheckResult, FixRequest } from '../../../shared/records/publishing/publish-board.ts';
import type { PublishTranslate } from '../../release/progress/os-texts.ts';
import { Button } from '../../ui/controls/button.tsx';
import { Caret, Icon } from '../../ui/icons/icon.tsx';
import { dateTimeLabel } from '../../ui/labels/dates.ts';
import { useT } from '../../ui/language/locale.ts';
import { Ledger } from '../../ui/lists/ledger.tsx';
import { CheckItemRow } from './check-item-row.tsx';
import { shownItems } from './shown-items.ts';
import { useFreshFlag } from './use-fresh-flag.ts';

interface CheckListProps {
  check: CheckResult | null | undefined;
  /** What only concerns the other one is left out. */
  platform: StorePlatform;
  projectId: string;
  /** The product was made here, so its files may be changed directly. */
  tova: boolean;
  disabled: boolean;
  /** The id of the item that the agent is working on. */
  fixing?: string | null;
  checking: boolean;
  /** The next step sends the person here, so it is open until they fold it. */
  pointedAt?: boolean;
  /** In a row that names it, and says how it went. */
  bare?: boolean;
  onFix: (request: FixRequest) => void;
  onRerun: () => void;
}

/** How many checks have found nothing. */
export function passedText(
  { failures, passed, skipped }: ReturnType<typeof shownItems>,
  t: PublishTranslate,
) {
  const passing = t(failures.length > 0 ? 'pubb.checkRestPass' : 'pubb.checkAllPass', { n: passed });
  return skipped > 0 ? `${passing} · ${t('pubb.checkSkipped', { n: skipped })}` : passing;
}

export function CheckList({
  check,
  platform,
  fixing,
  checking,
  pointedAt = false,
  bare,
  onRerun,
  ...row
}: CheckListProps) {
  const t = useT(publishMessages);
  const [open = pointedAt || bare, setOpen] = useState<boolean>();
  const isFresh = useFreshFlag(check?.at) && !checking;
  if (!check) return null;
  const shown = shownItems(check.items, platform);
  const { failures, rest } = shown;
  const hasFailures = failures.length > 0;
  const summary = passedText(shown, t);
  const rows = (items: CheckItem[]) => (
    <Ledger>
      {items.map((item) => (
        <CheckItemRow
          key={`${row.projectId}:${item.target}:${item.id}`}
          {...row}
          item={item}
          fixing={fixing === item.id}
          onDone={onRerun}
        />
      ))}
    </Ledger>
  );
  return (
    <section className="checkup" aria-label={t('pubb.checkTitle')} aria-busy={checking}>
      <header>
        {!bare && (
          <button type="button" aria-expanded={open} onClick={() => setOpen(!open)}>
            <Caret open={open} />
            {t('pubb.checkTitle')}
          </button>
        )}
        {hasFailures && !bare && (
          <small className="awaits">{t('pubb.checkProblems', { n: failures.length })}</small>
        )}
        {!hasFailures && !open && <small>✓ {summary}</small>}
        <span className="checkup-when">
          <small>{isFresh ? `✓ ${t('pubb.checkFresh')}` : dateTimeLabel(check.at)}</small>
          <Button
            size="small"
            look={hasFailures ? 'plain' : 'ghost'}
            busy={checking}
            disabled={row.disabled}
            onClick={onRerun}
          >
            {t(checking ? 'pubb.checking' : 'pubb.rerun')}
          </Button>
        </span>
      </header>
      {open && (
        <>
          {hasFailures && rows(failures)}
          {rest.length > 0 && (
            <details className="checkup-rest">
              <summary>
                <Icon name="tick" />
                <span>{summary}</span>
                <Caret />
              </summary>
              {rows(rest)}
            </details>
          )}
          <small className="checkup-scope">{t('pubb.checkScope')}</small>
        </>
      )}
    </section>
  );
}
