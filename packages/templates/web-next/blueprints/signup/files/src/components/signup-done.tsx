/*
 * Confirms a signup in place of the form. It lists the name and party size just given beside the
 * event's day and venue from the dictionary, and offers a button back to an empty form. Focus
 * moves to the heading as soon as it is mounted.
 */
import { useTexts } from "@/i18n/client";
import type { Signup } from "@/lib/signups";

/** The form is gone, so the keyboard and screen readers go on from here. */
const takeFocus = (heading: HTMLElement | null) => heading?.focus();

export function SignupDone({ signup, onAnother }: { signup: Signup; onAnother: () => void }) {
  const text = useTexts();
  // Each label is also the React key of its row, so the four texts must differ in every language.
  const rows = [
    [text["form.name"], signup.name],
    [text["done.people"], signup.people],
    [text["event.when"], text["event.day"]],
    [text["event.where"], text["event.venue"]],
  ];
  // A heading can take focus from a script only with a tabIndex, and -1 keeps it out of the tab
  // order. As takeFocus is one function outside the component, React calls it on mounting and not
  // again on each render, which would pull the focus back.
  return (
    <div role="status">
      <svg
        viewBox="0 0 56 56"
        fill="none"
        aria-hidden="true"
        className="size-14 duration-500 motion-safe:transition-transform starting:scale-50"
      >
        <circle cx="28" cy="28" r="28" className="fill-lamp" />
        <path
          d="m18 29 7 7 14-15"
          className="stroke-night"
          strokeWidth="3.5"
          strokeLinecap="round"
          strokeLinejoin="round"
        />
      </svg>
      <h2 ref={takeFocus} tabIndex={-1} className="mt-4 text-2xl font-bold tracking-tight outline-none">
        {text["done.title"]}
      </h2>
      <p className="mt-1 text-soft">{text["done.text"]}</p>
      <dl className="mt-6 grid gap-2.5 text-sm">
        {rows.map(([label, value]) => (
          <div key={label} className="flex justify-between gap-6">
            <dt className="shrink-0 text-soft">{label}</dt>
            <dd className="text-right font-semibold wrap-anywhere">{value}</dd>
          </div>
        ))}
      </dl>
      <button
        type="button"
        onClick={onAnother}
        className="mt-7 h-12 w-full cursor-pointer rounded-full border border-line font-semibold hover:border-ink"
      >
        {text["done.another"]}
      </button>
    </div>
  );
}
