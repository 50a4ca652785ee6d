/*
 * Renders the page on the server: it waits for the texts, sets the title and language switch in a
 * dark header, and leaves the book itself to Ledger, which runs in the browser.
 */
import type { Viewport } from "next";
import { LanguageSwitch } from "@/components/language-switch";
import { Ledger } from "@/components/ledger";
import { getTexts } from "@/i18n/server";

/**
 * Next finds this export by its name.
 */
export const viewport: Viewport = { themeColor: "#14402f" };

export default async function HomePage() {
  const text = await getTexts();
  return (
    <>
      <header className="bg-cover text-cream">
        <div className="mx-auto flex max-w-5xl flex-wrap items-center justify-between gap-2 px-5 pt-5 sm:px-10 sm:pt-7">
          <h1 className="font-semibold wrap-anywhere sm:text-lg">{text["app.title"]}</h1>
          <div className="[--color-accent:var(--color-lime)] [--color-ink:var(--color-cream)] [--color-sheet:#ffffff1f] [--color-soft:#b1c5b6] max-sm:**:[button]:px-2">
            <LanguageSwitch />
          </div>
        </div>
      </header>
      <Ledger />
    </>
  );
}
