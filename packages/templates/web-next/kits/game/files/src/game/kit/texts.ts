import { pickLanguage } from "@/i18n/config";
import { dictionaries, type Texts } from "@/i18n/dictionaries";

/** The texts in the page's language, for words on the canvas; components take `useTexts`. */
export const texts = (): Texts => dictionaries[pickLanguage([document.documentElement.lang])];
