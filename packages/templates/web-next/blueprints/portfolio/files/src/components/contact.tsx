/*
 * Renders the closing section of the portfolio, with a lead-in and the address as one large mail
 * link.
 */
import { getTexts } from "@/i18n/server";
import { email } from "@/lib/portfolio";

export async function Contact() {
  const text = await getTexts();
  // The id is the target of the page's #contact link. The address wraps anywhere, so a long one
  // can't widen a phone screen.
  return (
    <section id="contact" className="mt-24 border-t border-ink pt-4 pb-20">
      <h2 className="font-semibold">{text["contact.title"]}</h2>
      <p className="mt-12 mb-3 text-xl text-soft sm:text-2xl">{text["contact.lead"]}</p>
      <a
        href={`mailto:${email}`}
        className="text-3xl font-semibold tracking-tight wrap-anywhere text-accent underline decoration-line decoration-2 underline-offset-[0.2em] transition-colors hover:decoration-accent sm:text-5xl xl:text-7xl"
      >
        {email}
      </a>
    </section>
  );
}
