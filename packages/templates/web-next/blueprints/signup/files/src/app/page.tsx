/*
 * Lays out the signup page for one event as a server component. A header with the event's name and
 * a drawn rooftop comes first, then the event's details beside the signup ticket. The texts are
 * awaited here for the header and footer, while the details and the ticket look up their own. The
 * join link leads to the id "signup", which SignupTicket sets on its section.
 */
import type { Viewport } from "next";
import { EventDetails } from "@/components/event-details";
import { LanguageSwitch } from "@/components/language-switch";
import { Rooftop } from "@/components/rooftop";
import { SignupTicket } from "@/components/signup-ticket";
import { getTexts } from "@/i18n/server";

export const viewport: Viewport = { themeColor: "#1d1b4b" };

export default async function HomePage() {
  const text = await getTexts();
  // The header redefines colour variables, so classes such as text-soft inside it take night
  // colours while the rest of the page keeps its own. Its isolate class keeps the -z-10 drawing of
  // Rooftop above the header's background yet behind the text, and overflow-hidden cuts off what
  // the drawing paints beyond the header.
  return (
    <>
      <header className="relative isolate overflow-hidden bg-linear-to-b from-night from-20% via-dusk via-70% to-sunset text-moon [--color-accent:var(--color-lamp)] [--color-ink:var(--color-moon)] [--color-sheet:#ffffff1f] [--color-soft:#c5bfe0]">
        <div className="mx-auto max-w-6xl px-5 pb-64 sm:px-10 lg:pb-48">
          <div className="flex flex-wrap items-center justify-between gap-2 pt-5 sm:pt-7">
            <p className="font-semibold wrap-anywhere">{text["app.title"]}</p>
            <LanguageSwitch />
          </div>
          <h1 className="mt-10 max-w-md text-5xl leading-none font-bold tracking-tight text-balance sm:mt-16 sm:text-7xl">
            {text["event.name"]}
          </h1>
          <p className="mt-5 max-w-md text-lg text-balance wrap-anywhere break-keep text-moon/90">
            {text["event.lead"]}
          </p>
          <a
            href="#signup"
            className="mt-7 inline-flex h-12 items-center rounded-full bg-lamp px-7 font-semibold text-night transition hover:bg-moon"
          >
            {text["event.join"]}
          </a>
        </div>
        <Rooftop />
      </header>
      <main className="mx-auto grid max-w-6xl items-start gap-12 px-5 py-10 sm:px-10 md:grid-cols-[1fr_22rem] md:py-14 lg:grid-cols-[1fr_25rem] lg:gap-24">
        <EventDetails />
        <SignupTicket />
      </main>
      <footer className="mx-auto max-w-6xl px-5 pb-10 text-sm text-soft sm:px-10">
        {text["footer.sample"]}
      </footer>
    </>
  );
}
