import {
  type PrivacyItem,
  type PrivacyPurpose,
  privacyDataTypes,
  privacyPurposes,
} from '../../../../shared/records/publishing/store-choices.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { Button, LinkButton } from '../../../ui/controls/button.tsx';
import { Radios } from '../../../ui/controls/choices.tsx';
import { classes } from '../../../ui/controls/classes.ts';
import { Check, TextField } from '../../../ui/controls/field.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { CustomSelect } from '../../../ui/menus/select.tsx';
import { privacyGroupOfType } from '../listing/rules/listing-sections.ts';
import { nextPrivacyItem, privacyProblem } from './privacy-items.ts';
import { usePrivacyItemTexts } from './use-privacy-item-texts.ts';

interface PrivacyItemsEditorProps {
  items: readonly PrivacyItem[];
  custom: boolean;
  disabled: boolean;
  onChange(items: PrivacyItem[]): void;
  onSave(): void;
  onCancel(): void;
  onReset(): void;
}

/** Nothing is removed here: what isn't wanted is switched off. */
export function PrivacyItemsEditor({
  items,
  custom,
  disabled,
  onChange,
  onSave,
  onCancel,
  onReset,
}: PrivacyItemsEditorProps) {
  const t = useT(releaseMessages);
  const next = nextPrivacyItem(items);
  const problem = privacyProblem(items);
  return (
    <>
      <p className="muted">{t('iosr.privacy.editHint')}</p>
      {items.map((item, index) => (
        <PrivacyItemRow
          // biome-ignore lint/suspicious/noArrayIndexKey: rows keep their places, while their kinds change
          key={index}
          item={item}
          disabled={disabled}
          set={(fields) => onChange(items.with(index, { ...item, ...fields }))}
        />
      ))}
      <div className="acts">
        {next && (
          <Button size="small" icon="plus" disabled={disabled} onClick={() => onChange([...items, next])}>
            {t('iosr.privacy.add')}
          </Button>
        )}
        <Button size="small" look="soft" disabled={disabled || Boolean(problem)} onClick={onSave}>
          {t('iosr.save')}
        </Button>
        <LinkButton look="quiet" onClick={onCancel}>
          {t('common.cancel')}
        </LinkButton>
        {custom && (
          <LinkButton look="quiet" disabled={disabled} onClick={onReset}>
            {t('iosr.privacy.reset')}
          </LinkButton>
        )}
      </div>
      {problem && (
        <p className="iosr-missing" role="alert">
          {t(`iosr.privacy.${problem}`)}
        </p>
      )}
    </>
  );
}

interface PrivacyItemRowProps {
  item: PrivacyItem;
  disabled: boolean;
  set(fields: Partial<PrivacyItem>): void;
}

function PrivacyItemRow({ item, disabled, set }: PrivacyItemRowProps) {
  const t = useT(releaseMessages);
  const { dataOf, hintOf } = usePrivacyItemTexts();
  const options = privacyDataTypes.map((value) => ({
    value,
    label: t(`as.data.${value}`),
    hint: t.built(`as.group.${privacyGroupOfType[value]}`),
  }));
  const tick = (purpose: PrivacyPurpose, on: boolean) =>
    set({ purposes: on ? [...item.purposes, purpose] : item.purposes.filter((one) => one !== purpose) });
  return (
    <fieldset
      className={classes('iosr-prow', item.off && 'off')}
      disabled={disabled}
      aria-label={dataOf(item)}
    >
      <span>{t('iosr.privacy.whatData')}</span>
      <div className="acts">
        <CustomSelect
          className="small"
          ariaLabel={t('iosr.privacy.whatData')}
          value={item.category}
          options={options}
          onChange={(category) => set({ category })}
        />
        <Check checked={!item.off} onChange={({ target }) => set({ off: !target.checked })}>
          {t('iosr.privacy.report')}
        </Check>
        <p className="remark">{hintOf(item)}</p>
      </div>
      <span>{t('iosr.privacy.whatIs')}</span>
      <TextField
        aria-label={t('iosr.privacy.whatIs')}
        placeholder={t('iosr.privacy.notePh')}
        maxLength={200}
        value={item.note ?? ''}
        onChange={({ target }) => set({ note: target.value })}
      />
      <span>{t('iosr.privacy.purposes')}</span>
      <div className="acts">
        {privacyPurposes.map((purpose) => (
          <Check
            key={purpose}
            checked={item.purposes.includes(purpose)}
            onChange={({ target }) => tick(purpose, target.checked)}
          >
            {t(`as.purpose.${purpose}`)}
          </Check>
        ))}
      </div>
      <span>{t('iosr.privacy.linkedQ')}</span>
      <div className="acts" role="radiogroup" aria-label={t('iosr.privacy.linkedQ')}>
        <Radios
          value={item.linked ? 'yes' : 'no'}
          choices={[
            { value: 'yes', label: t('iosr.privacy.linkedYes') },
            { value: 'no', label: t('iosr.privacy.linkedNo') },
          ]}
          onChange={(answer) => set({ linked: answer === 'yes' })}
        />
      </div>
    </fieldset>
  );
}
