import type { PrivacyItem } from '../../../../shared/records/publishing/store-choices.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { classes } from '../../../ui/controls/classes.ts';
import { Check } from '../../../ui/controls/field.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { usePrivacyItemTexts } from './use-privacy-item-texts.ts';

interface PrivacyItemListProps {
  items: readonly PrivacyItem[];
  custom: boolean;
  disabled: boolean;
  locked: boolean;
  onToggle(index: number): void;
  onEdit(): void;
  onRedo(): void;
}

export function PrivacyItemList({
  items,
  custom,
  disabled,
  locked,
  onToggle,
  onEdit,
  onRedo,
}: PrivacyItemListProps) {
  const t = useT(releaseMessages);
  const { dataOf, hintOf, purposesOf } = usePrivacyItemTexts();
  return (
    <>
      <ul className="iosr-plist">
        {items.map((item, index) => (
          <li key={item.category} className={classes(item.off && 'off')}>
            <Check checked={!item.off} disabled={disabled} onChange={() => onToggle(index)}>
              <span>
                <b>{dataOf(item)}</b>
                <span className="muted">
                  {` · ${item.off ? t('iosr.privacy.notReported') : purposesOf(item)}`}
                </span>
              </span>
            </Check>
            <p className="remark">{item.note || hintOf(item)}</p>
          </li>
        ))}
      </ul>
      {!custom && items.length > 0 && <p className="remark">{t('iosr.privacy.generic')}</p>}
      {!locked && (
        <div className="acts">
          <Button size="small" disabled={disabled} onClick={onEdit}>
            {t('iosr.privacy.edit')}
          </Button>
          <Button size="small" disabled={disabled} onClick={onRedo}>
            {t('iosr.privacy.redo')}
          </Button>
        </div>
      )}
    </>
  );
}
