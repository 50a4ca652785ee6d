/*
 * Renders the top of the portfolio: a portrait beside the greeting, the claim and a short
 * introduction from the dictionaries.
 */
import Image from "next/image";
import { getTexts } from "@/i18n/server";

export async function Intro() {
  const text = await getTexts();
  // The empty alt marks the portrait as decoration, which screen readers skip. It comes first in
  // the markup and moves behind the text from md upwards.
  return (
    <section className="grid items-center gap-8 py-12 md:grid-cols-[1fr_auto] md:py-20">
      <Image
        src="/portrait.svg"
        alt=""
        width={280}
        height={340}
        loading="eager"
        className="w-28 rounded-t-full md:order-last md:w-48 lg:w-70"
      />
      <div>
        <h1 className="text-4xl leading-[1.08] font-semibold tracking-tight text-balance break-keep wrap-anywhere sm:text-5xl xl:text-7xl [&:lang(zh)]:leading-tight">
          <span className="block text-accent">{text["me.hello"]}</span>
          {text["me.claim"]}
        </h1>
        <p className="mt-6 max-w-xl text-lg leading-relaxed text-pretty text-soft">{text["me.intro"]}</p>
      </div>
    </section>
  );
}
