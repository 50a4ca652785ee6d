/*
 * Lists the expenses by day, each day with its sum and each expense with a button to remove it.
 * byDay does the grouping and sorting; the component keeps no state and passes a removal up to its
 * parent.
 */
import { useLanguage, useTexts } from "@/i18n/client";
import { byDay, type Expense, sum } from "@/lib/expenses";
import { formatMoney } from "@/lib/money";

interface Props {
  /**
   * May come in any order, since byDay sorts a copy.
   */
  expenses: Expense[];
  /**
   * Must be the start of the local day in milliseconds, because it is compared with the keys of
   * byDay. Any later time would never match, and today would show as a date.
   */
  today: number;
  /**
   * Gets the whole expense, not just its time, so that the parent can put it back.
   */
  onRemove: (expense: Expense) => void;
}

/** Every expense under its day, the newest first. */
export function ExpenseList({ expenses, today, onRemove }: Props) {
  const text = useTexts();
  const language = useLanguage();
  const dayName = new Intl.DateTimeFormat(language, { dateStyle: "long" });
  // A Map keeps the order of insertion, so the newest day stays first. An empty list renders
  // nothing.
  return [...byDay(expenses)].map(([day, ofDay]) => (
    <div key={day} className="mb-8">
      <h3 className="flex justify-between gap-4 border-b border-ink pr-11 pb-2 text-sm font-semibold">
        {day === today ? text["list.today"] : dayName.format(day)}
        <span className="font-normal text-soft tabular-nums">{formatMoney(sum(ofDay), language)}</span>
      </h3>
      <ul>
        {ofDay.map((expense) => (
          <li
            key={expense.at}
            className="flex items-center border-b border-line py-1.5 duration-500 motion-safe:transition-opacity starting:opacity-0"
          >
            <span className={`flex-1 pr-4 wrap-anywhere ${expense.note ? "" : "text-soft"}`}>
              {expense.note || text["list.noNote"]}
            </span>
            <span className="font-semibold tabular-nums">{formatMoney(expense.cents, language)}</span>
            <button
              type="button"
              aria-label={`${text["list.remove"]} ${expense.note}`}
              onClick={() => onRemove(expense)}
              className="grid size-11 shrink-0 cursor-pointer items-center justify-end text-soft hover:text-warn"
            >
              <svg viewBox="0 0 16 16" aria-hidden="true" className="size-4 stroke-current">
                <path d="m4 4 8 8m0-8-8 8" strokeWidth="1.5" strokeLinecap="round" />
              </svg>
            </button>
          </li>
        ))}
      </ul>
    </div>
  ));
}
