import { BlankSheet } from "@/components/blank-sheet";
import { LanguageSwitch } from "@/components/language-switch";
import { getTexts } from "@/i18n/server";

export default async function HomePage() {
  const text = await getTexts();
  return (
    <div className="mx-auto flex min-h-dvh max-w-6xl flex-col px-6 sm:px-12">
      <header className="flex h-20 items-center justify-end">
        <LanguageSwitch />
      </header>
      <main className="grid flex-1 content-center items-center gap-12 pb-20 sm:grid-cols-[5fr_6fr] lg:gap-16">
        <div>
          <h1 className="text-4xl leading-tight font-semibold tracking-tight text-balance wrap-anywhere lg:text-5xl lg:leading-tight">
            {text["app.title"]}
          </h1>
          <p className="mt-6 text-xl text-balance">{text["home.lead"]}</p>
          <p className="mt-2 max-w-sm leading-relaxed text-balance text-soft">{text["home.next"]}</p>
        </div>
        <BlankSheet />
      </main>
    </div>
  );
}
