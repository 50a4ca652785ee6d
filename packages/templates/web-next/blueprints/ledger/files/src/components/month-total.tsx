/*
 * Shows what was spent this month as one large sum and as a row of bars. Both come from the same
 * list of days, so they agree, and expenses of other months are left out of both. The bars are
 * hidden from screen readers, which hear the sum instead.
 */
import { useLanguage, useTexts } from "@/i18n/client";
import { daysOfMonth, type Expense } from "@/lib/expenses";
import { formatMoney } from "@/lib/money";

/** This month's total, beside one bar for each of its days. */
export function MonthTotal({ expenses, today }: { expenses: Expense[]; today: number }) {
  const text = useTexts();
  const language = useLanguage();
  // Has an entry for each day, also those still to come, so the first and last used below exist.
  const days = daysOfMonth(expenses, today);
  const total = formatMoney(
    days.reduce((all, { cents }) => all + cents, 0),
    language,
  );
  // The highest day fills its bar. With 8000 cents as the highest, a day of 2000 gets 12 + 88 / 4
  // = 34%; the 12 keeps small sums visible, while a day without expenses gets 0.
  const highest = Math.max(1, ...days.map(({ cents }) => cents));
  const dayName = new Intl.DateTimeFormat(language, { month: "short", day: "numeric" });
  // A sum of more than 11 characters, such as $1,234,567.89, is set smaller to fit.
  return (
    <div className="grid items-end gap-x-14 gap-y-4 md:grid-cols-[auto_minmax(16rem,26rem)] md:justify-between">
      <div>
        <h2 className="text-cream/75">{text["total.title"]}</h2>
        <p
          id="total"
          aria-live="polite"
          className={`mt-1 font-semibold tracking-tight wrap-anywhere ${total.length > 11 ? "text-4xl lg:text-6xl" : "text-5xl md:text-6xl lg:text-7xl"}`}
        >
          {total}
        </p>
      </div>
      <div aria-hidden="true">
        <div className="flex h-14 gap-1 md:h-24">
          {days.map(({ day, cents }) => (
            <div
              key={day}
              className={`flex flex-1 items-end rounded-full ${day === today ? "bg-cream/25" : day < today ? "bg-cream/10" : "bg-cream/4"}`}
            >
              <div
                style={{ height: cents ? `${12 + (88 * cents) / highest}%` : 0 }}
                className="w-full rounded-full bg-lime duration-500 motion-safe:transition-[height]"
              />
            </div>
          ))}
        </div>
        <p className="mt-2 flex justify-between text-xs text-cream/70">
          <span>{dayName.format(days[0].day)}</span>
          <span>{dayName.format(days[days.length - 1].day)}</span>
        </p>
      </div>
    </div>
  );
}
