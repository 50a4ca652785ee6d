/*
 * Shows when and where the event takes place, what it is about and the plan of the evening, all
 * from two small tables and the dictionary.
 */
import { getTexts } from "@/i18n/server";

/**
 * The const assertion keeps each string a literal type, so it can index the texts; widened to
 * string it would no longer be known as a key.
 */
const facts = [
  { label: "event.when", main: "event.day", more: "event.hours" },
  { label: "event.where", main: "event.venue", more: "event.address" },
] as const;

/**
 * The times are shown as written in every language and serve as React keys, so each must differ.
 */
const plan = [
  { time: "18:30", what: "plan.doors" },
  { time: "19:15", what: "plan.music" },
  { time: "20:00", what: "plan.film" },
] as const;

export async function EventDetails() {
  const text = await getTexts();
  return (
    <section>
      <dl className="grid gap-6 lg:grid-cols-2">
        {facts.map(({ label, main, more }) => (
          <div key={label}>
            <dt className="text-sm font-semibold text-accent">{text[label]}</dt>
            <dd className="mt-1 text-xl font-semibold">{text[main]}</dd>
            <dd className="mt-0.5 text-soft">{text[more]}</dd>
          </div>
        ))}
      </dl>
      <h2 className="mt-12 text-3xl font-bold tracking-tight">{text["about.title"]}</h2>
      <p className="mt-4 text-lg leading-relaxed text-pretty text-soft">{text["about.text"]}</p>
      <ol className="mt-8 border-b border-line">
        {plan.map(({ time, what }) => (
          <li key={time} className="flex gap-6 border-t border-line py-4">
            <time className="font-semibold text-accent tabular-nums">{time}</time>
            {text[what]}
          </li>
        ))}
      </ol>
    </section>
  );
}
