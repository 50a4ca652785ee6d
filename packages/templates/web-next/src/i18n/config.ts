/** The languages of this product, and the one shown to everybody else. */
export const LANGUAGES = __APP_LANGUAGES__ as const;
export const DEFAULT_LANGUAGE = "__APP_DEFAULT_LANGUAGE__";

export type Language = (typeof LANGUAGES)[number];

export const languageNames = { zh: "中文", en: "English", id: "Indonesia" };

/** The first wish that this product speaks; "en-GB" is content with "en". */
export function pickLanguage(wishes: (string | null | undefined)[]): Language {
  for (const wish of wishes) {
    const spoken = LANGUAGES.find((language) => language === wish?.trim().toLowerCase().split("-")[0]);
    if (spoken) return spoken;
  }
  return DEFAULT_LANGUAGE;
}
