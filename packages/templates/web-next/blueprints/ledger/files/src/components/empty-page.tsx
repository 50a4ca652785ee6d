/*
 * Draws the picture and the two lines that fill the list's place while there are no expenses.
 * Ledger shows it only once the stored list has loaded and proved empty, so it does not flash up
 * during loading.
 */
import { useTexts } from "@/i18n/client";

/** A blank receipt and a coin, until the first expense is noted. */
export function EmptyPage() {
  // This hook needs no "use client" here, because Ledger, which imports the component, already has
  // it.
  const text = useTexts();
  // The drawing is hidden from screen readers, so the heading and the line below must say
  // everything.
  return (
    <div className="flex flex-col items-center text-center md:pt-4">
      <svg viewBox="0 0 160 140" fill="none" aria-hidden="true" className="w-40">
        <g transform="rotate(-6 76 70)" strokeLinecap="round" strokeLinejoin="round">
          <path
            d="M36 16q0-6 6-6h68q6 0 6 6v112l-10-7-10 7-10-7-10 7-10-7-10 7-10-7-10 7z"
            className="fill-sheet stroke-line"
            strokeWidth="1.5"
          />
          <path d="M50 32h26" className="stroke-accent" strokeWidth="5" />
          <path
            d="M50 54h30m12 0h10M50 68h22m20 0h10M50 82h34m8 0h10"
            className="stroke-line"
            strokeWidth="3"
          />
        </g>
        <circle cx="120" cy="108" r="22" className="fill-lime" />
        <circle cx="120" cy="108" r="15" className="stroke-cover" strokeWidth="1.5" />
        <path d="M120 102v12m-6-6h12" className="stroke-cover" strokeWidth="2" strokeLinecap="round" />
      </svg>
      <h2 className="mt-4 text-xl font-semibold">{text["empty.title"]}</h2>
      <p className="mt-1 text-soft">{text["empty.next"]}</p>
    </div>
  );
}
