import { localeNames, locales } from '../../../shared/messages/languages.ts';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { Segments } from '../../ui/controls/choices.tsx';
import { Check } from '../../ui/controls/field.tsx';
import { Fold } from '../../ui/controls/fold.tsx';
import { useT } from '../../ui/language/locale.ts';
import { type FormProps, toggleLanguage, toggleTarget } from './project-form.ts';

export function LanguageFields({ form, change }: FormProps) {
  const t = useT(workspaceMessages);
  return (
    <>
      <fieldset className="form-row" aria-label={t('newProject.languages')}>
        <span title={t('newProject.languagesHint')}>{t('newProject.languages')}</span>
        {locales.map((locale) => (
          <Check
            key={locale}
            checked={form.languages.includes(locale)}
            onChange={() => change(toggleLanguage(form, locale))}
          >
            {localeNames[locale]}
          </Check>
        ))}
      </fieldset>
      {form.languages.length > 1 && (
        <div className="form-row">
          <span>{t('newProject.defaultLanguage')}</span>
          <Segments
            label={t('newProject.defaultLanguage')}
            choices={form.languages.map((value) => ({ value, label: localeNames[value] }))}
            value={form.defaultLanguage}
            onChange={(defaultLanguage) => change({ defaultLanguage })}
          />
        </div>
      )}
    </>
  );
}

const screens = { pc: 'Pc', h5: 'H5' } as const;

export function TargetFields({ form, change }: FormProps) {
  const t = useT(workspaceMessages);
  const [first = 'pc', second] = form.targets;
  const chosen = t(second ? 'newProject.formBoth' : `newProject.form${screens[first]}`);
  return (
    <Fold className="targets" summary={`${t('newProject.more')} (${chosen})`}>
      <fieldset aria-label={t('newProject.targetsLabel')}>
        <small>{t('newProject.targetsLabel')}</small>
        {(['pc', 'h5'] as const).map((target) => (
          <Check
            key={target}
            checked={form.targets.includes(target)}
            onChange={() => change(toggleTarget(form, target))}
          >
            {t(`newProject.target${screens[target]}`)}
            <small>{t(`newProject.target${screens[target]}Sub`)}</small>
          </Check>
        ))}
      </fieldset>
    </Fold>
  );
}
