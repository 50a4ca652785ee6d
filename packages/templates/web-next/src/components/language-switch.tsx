"use client";

import { useChooseLanguage, useLanguage, useTexts } from "@/i18n/client";
import { LANGUAGES, languageNames } from "@/i18n/config";

/** The languages of this product side by side; nothing when there is only one. */
export function LanguageSwitch() {
  const current = useLanguage();
  const choose = useChooseLanguage();
  const text = useTexts();
  if (LANGUAGES.length < 2) return null;
  return (
    <nav aria-label={text["language.choose"]} className="flex gap-1 text-sm">
      {LANGUAGES.map((language) => (
        <button
          key={language}
          type="button"
          lang={language}
          aria-pressed={language === current}
          onClick={() => choose(language)}
          className="cursor-pointer rounded-full px-3 py-1.5 text-soft transition-colors hover:text-ink aria-pressed:bg-sheet aria-pressed:text-ink"
        >
          {languageNames[language]}
        </button>
      ))}
    </nav>
  );
}
