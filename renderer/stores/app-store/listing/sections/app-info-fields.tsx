import { playCategories } from '../../../../../shared/records/publishing/store-choices.ts';
import { releaseMessages } from '../../../../messages/release/release-messages.ts';
import { useT } from '../../../../ui/language/locale.ts';
import { CustomSelect } from '../../../../ui/menus/select.tsx';
import { CountedField, YesNoField } from '../../pieces/fields.tsx';
import type { AppInfoForm } from '../rules/app-info.ts';
import { audienceChoices } from '../rules/listing-sections.ts';

interface AppInfoFieldsProps {
  f: AppInfoForm;
  off: boolean;
  set(fields: Partial<AppInfoForm>): void;
}

export function AppInfoFields({ f, off, set }: AppInfoFieldsProps) {
  const t = useT(releaseMessages);
  return (
    <>
      <div className="iosr-two">
        <div className="field">
          <span>{t('release.field.category')}</span>
          <CustomSelect
            ariaLabel={t('release.field.category')}
            placeholder={t('release.choose')}
            value={f.category}
            options={playCategories.map((value) => ({ value, label: t(`release.cat.${value}`) }))}
            disabled={off}
            onChange={(category) => set({ category })}
          />
        </div>
        <CountedField
          label={t('iosr.info.email')}
          hint="support@example.com"
          value={f.email}
          disabled={off}
          onChange={(email) => set({ email })}
        />
      </div>
      <div className="iosr-asks">
        {(['ads', 'userInteraction', 'news'] as const).map((name) => (
          <YesNoField
            key={name}
            label={t(`release.field.${name}`)}
            value={f[name]}
            assumed={f.assumed.includes(name)}
            disabled={off}
            onChange={(answer) => set({ [name]: answer })}
          />
        ))}
        <div className="iosr-yn">
          <span>
            {t('release.field.audience')}
            {f.assumed.includes('audience') && <span className="iosr-assumed"> · {t('iosr.assumed')}</span>}
          </span>
          <CustomSelect
            className="small"
            ariaLabel={t('release.field.audience')}
            placeholder={t('release.choose')}
            value={f.audience}
            options={audienceChoices.map((value) => ({ value, label: t(`release.audience.${value}`) }))}
            disabled={off}
            onChange={(audience) => set({ audience })}
          />
        </div>
      </div>
    </>
  );
}
