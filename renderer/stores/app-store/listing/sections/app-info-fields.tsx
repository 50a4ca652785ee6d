import { playCategories } from '../../../../../shared/records/publishing/store-choices.ts';
import { releaseMessages } from '../../../../messages/release/release-messages.ts';
import { useT } from '../../../../ui/language/locale.ts';
import { CustomSelect } from '../../../../ui/menus/select.tsx';
import { CountedField, YesNoField } from '../../pieces/fields.tsx';
import type { AppInfoForm } from '../rules/app-info.ts';
import { audienceChoices } from '../rules/listing-sections.ts';

interface AppInfoFieldsProps {
  form: AppInfoForm;
  disabled: boolean;
  set(fields: Partial<AppInfoForm>): void;
}

export function AppInfoFields({ form, disabled, set }: AppInfoFieldsProps) {
  const t = useT(releaseMessages);
  return (
    <>
      <div className="iosr-two">
        <div className="field">
          <span>{t('release.field.category')}</span>
          <CustomSelect
            ariaLabel={t('release.field.category')}
            placeholder={t('release.choose')}
            value={form.category}
            options={playCategories.map((value) => ({ value, label: t(`release.cat.${value}`) }))}
            disabled={disabled}
            onChange={(category) => set({ category })}
          />
        </div>
        <CountedField
          label={t('iosr.info.email')}
          hint="support@example.com"
          value={form.email}
          disabled={disabled}
          onChange={(email) => set({ email })}
        />
      </div>
      <div className="iosr-asks">
        {(['ads', 'userInteraction', 'news'] as const).map((name) => (
          <YesNoField
            key={name}
            label={t(`release.field.${name}`)}
            value={form[name]}
            assumed={form.assumed.includes(name)}
            disabled={disabled}
            onChange={(answer) => set({ [name]: answer })}
          />
        ))}
        <div className="iosr-yn">
          <span>
            {t('release.field.audience')}
            {form.assumed.includes('audience') && (
              <span className="iosr-assumed"> · {t('iosr.assumed')}</span>
            )}
          </span>
          <CustomSelect
            className="small"
            ariaLabel={t('release.field.audience')}
            placeholder={t('release.choose')}
            value={form.audience}
            options={audienceChoices.map((value) => ({ value, label: t(`release.audience.${value}`) }))}
            disabled={disabled}
            onChange={(audience) => set({ audience })}
          />
        </div>
      </div>
    </>
  );
}
