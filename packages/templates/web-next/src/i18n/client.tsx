"use client";

import { useRouter } from "next/navigation";
import { createContext, type ReactNode, useContext, useEffect } from "react";
import { type Language, pickLanguage } from "./config";
import { dictionaries, type Texts } from "./dictionaries";

const storageKey = "app.locale";
const LanguageContext = createContext<Language>(pickLanguage([]));

function rememberInCookie(language: Language): void {
  document.cookie = `lang=${language}; path=/; max-age=31536000; samesite=lax`;
}

/** Gives every component below the language that the server chose for this visitor. */
export function LanguageProvider({ language, children }: { language: Language; children: ReactNode }) {
  const router = useRouter();
  useEffect(() => {
    const stored = pickLanguage([localStorage.getItem(storageKey), language]);
    if (stored === language) return;
    rememberInCookie(stored);
    router.refresh();
  }, [language, router]);
  return <LanguageContext value={language}>{children}</LanguageContext>;
}

export function useLanguage(): Language {
  return useContext(LanguageContext);
}

export function useTexts(): Texts {
  return dictionaries[useLanguage()];
}

/** Switches the whole page to another language and remembers the choice. */
export function useChooseLanguage(): (language: Language) => void {
  const router = useRouter();
  return (language) => {
    localStorage.setItem(storageKey, language);
    rememberInCookie(language);
    router.refresh();
  };
}
