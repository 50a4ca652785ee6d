import '../controls/choices.css';
import { localeNames, locales } from '../../../shared/messages/languages.ts';
import { setLocaleChoice, useLocale } from './locale.ts';

/** One button for each language, on the pages before the workspace. */
export function LanguagePills() {
  const current = useLocale();
  return (
    // biome-ignore lint/a11y/useSemanticElements: three buttons are no form
    <div className="pills" role="group" aria-label="language">
      {locales.map((locale) => (
        <button
          key={locale}
          type="button"
          lang={locale}
          className={locale === current ? 'on' : undefined}
          aria-pressed={locale === current}
          onClick={() => setLocaleChoice(locale)}
        >
          {localeNames[locale]}
        </button>
      ))}
    </div>
  );
}
