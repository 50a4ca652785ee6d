/*
 * Lays out a one-page portfolio as a server component: a header with links, an introduction, a
 * grid of works, a contact section and a footer. The wording comes from getTexts, while the list
 * of works comes from the portfolio module. Intro, WorkCard and Contact fetch their own texts, so
 * nothing is handed to them but the work to show.
 */
import type { Viewport } from "next";
import { Contact } from "@/components/contact";
import { Intro } from "@/components/intro";
import { LanguageSwitch } from "@/components/language-switch";
import { WorkCard } from "@/components/work-card";
import { getTexts } from "@/i18n/server";
import { works } from "@/lib/portfolio";

/**
 * The browser takes the entry whose media query matches the visitor's colour scheme.
 */
export const viewport: Viewport = {
  themeColor: [
    { media: "(prefers-color-scheme: light)", color: "#fcfcfb" },
    { media: "(prefers-color-scheme: dark)", color: "#111113" },
  ],
};

export default async function HomePage() {
  const text = await getTexts();
  // The link to #works finds its section below, but the id "contact" is set inside Contact, so
  // renaming it there breaks the link here.
  return (
    <div className="mx-auto max-w-7xl px-5 sm:px-10">
      <header className="flex flex-wrap items-center gap-x-6 gap-y-1 pt-4 sm:pt-6">
        <p className="mr-auto font-semibold wrap-anywhere">{text["app.title"]}</p>
        <nav className="flex gap-6 text-sm font-medium *:py-3 *:hover:text-accent">
          <a href="#works">{text["works.title"]}</a>
          <a href="#contact">{text["contact.title"]}</a>
        </nav>
        <LanguageSwitch />
      </header>
      <main>
        <Intro />
        <section id="works" className="scroll-mt-6 border-t border-ink pt-4">
          <h2 className="font-semibold">{text["works.title"]}</h2>
          <ul className="mt-6 grid gap-x-6 gap-y-12 sm:grid-cols-2 lg:grid-cols-3">
            {works.map((work) => (
              <WorkCard key={work.title} work={work} />
            ))}
          </ul>
        </section>
        <Contact />
      </main>
      <footer className="flex flex-wrap justify-between gap-x-8 gap-y-1 border-t border-line py-8 text-sm text-soft">
        <p>{text["contact.place"]}</p>
        <p>{text["footer.sample"]}</p>
      </footer>
    </div>
  );
}
