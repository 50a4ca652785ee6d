import './os-tabs.css';
import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import { storePlatforms } from '../../../../shared/products/store-platforms.ts';
import type { StorePlatform } from '../../../../shared/records/product-code.ts';
import type { BoardReport } from '../../../../shared/records/publishing/publish-board.ts';
import type { OsPublishStatus } from '../../../../shared/release/os-status.ts';
import { addableTarget } from '../../../../shared/release/store-rows.ts';
import { osTabSign, osTabText } from '../../../release/progress/os-texts.ts';
import { useT } from '../../../ui/language/locale.ts';
import { Sign } from '../../../ui/signs/sign.tsx';
import type { SignKind } from '../../../ui/signs/sign-kind.ts';

interface OsTabsProps {
  board: BoardReport;
  statuses: Record<StorePlatform, OsPublishStatus>;
  value: StorePlatform;
  onPick(os: StorePlatform, adding: boolean): void;
  adding: boolean;
  loading?: boolean;
}

/** Both systems and how each stands; the one that is missing can be added. */
export function OsTabs({ board, statuses, value, onPick, adding, loading }: OsTabsProps) {
  const t = useT(publishMessages);
  const addable = addableTarget(board.source);
  function standing(os: StorePlatform): [SignKind, string] {
    if (os === addable) return ['empty', t('pubb.tab.off')];
    if (loading) return ['empty', t('focus.rowLoading')];
    const status = statuses[os];
    return [osTabSign(status), osTabText(status, t)];
  }
  return (
    <div className="os-tabs" role="tablist">
      {storePlatforms.map((os) => {
        const [sign, text] = standing(os);
        const selected = adding ? os === addable : os === value;
        return (
          <button
            key={os}
            type="button"
            role="tab"
            aria-selected={selected}
            tabIndex={selected ? 0 : -1}
            onClick={() => onPick(os, os === addable)}
          >
            <Sign is={sign} />
            <b>{t(`pubb.row.${os}`)}</b>
            <small>{text}</small>
          </button>
        );
      })}
    </div>
  );
}
