"use client";

import { useState } from "react";
import { useTexts } from "@/i18n/client";
import { type Expense, isExpense } from "@/lib/expenses";
import { useStoredList } from "@/lib/use-stored-list";
import { useToday } from "@/lib/use-today";
import { EmptyPage } from "./empty-page";
import { ExpenseForm } from "./expense-form";
import { ExpenseList } from "./expense-list";
import { MonthTotal } from "./month-total";

/**
 * Owns the list of expenses and joins the form, the total and the list around it. Both ways of
 * changing it, add() and remove(), go through change().
 */
export function Ledger() {
  const text = useTexts();
  const today = useToday();
  // The items are undefined until the stored list has been read, which is also what keeps the
  // form's button disabled.
  const { items: expenses, change } = useStoredList("__APP_SLUG__.expenses", isExpense);
  // Only the latest removal is remembered; removing another expense replaces it.
  const [removed, setRemoved] = useState<Expense>();

  function add(expense: Expense): boolean {
    // The end of the list will do, since byDay sorts by time.
    const kept = change((all) => [...all, expense]);
    // Closes the undo notice, for a new expense as much as for one brought back. If storing
    // failed, the notice stays and undo can be tried again.
    if (kept) setRemoved(undefined);
    return kept;
  }

  function remove(expense: Expense) {
    // The notice appears only if the shorter list was kept. An undone expense still has its old
    // time, so it returns to its old place.
    if (change((all) => all.filter(({ at }) => at !== expense.at))) setRemoved(expense);
  }

  // The total and the list wait for both the expenses and today; the form waits only for the
  // expenses.
  return (
    <main>
      <section className="bg-cover text-cream">
        <div className="mx-auto grid min-h-64 max-w-5xl px-5 pt-8 pb-16 sm:px-10 md:min-h-72 md:pb-24">
          {expenses && today && <MonthTotal expenses={expenses} today={today} />}
        </div>
      </section>
      <div className="mx-auto grid max-w-5xl items-start gap-8 px-5 pb-24 sm:px-10 md:grid-cols-[20rem_1fr] md:gap-14">
        <div className="-mt-10 md:sticky md:top-6">
          <ExpenseForm ready={expenses !== undefined} onAdd={add} />
          <p className="mt-4 px-1 text-xs leading-relaxed text-soft">{text["storage.where"]}</p>
        </div>
        <section aria-label={text["list.title"]} className="min-w-0 md:pt-10">
          {expenses?.length === 0 && <EmptyPage />}
          {expenses && today && <ExpenseList expenses={expenses} today={today} onRemove={remove} />}
        </section>
      </div>
      {removed && <UndoNotice onUndo={() => add(removed)} />}
    </main>
  );
}

/**
 * Has no timer: it stays until an expense is added or this one is brought back.
 */
function UndoNotice({ onUndo }: { onUndo: () => void }) {
  const text = useTexts();
  return (
    <p
      role="status"
      className="fixed inset-x-0 bottom-5 mx-auto flex w-fit items-center rounded-full bg-ink pl-5 text-sm text-paper shadow-lg"
    >
      {text["list.removed"]}
      <button
        type="button"
        onClick={onUndo}
        className="h-11 cursor-pointer rounded-full px-5 font-semibold underline underline-offset-4"
      >
        {text["list.undo"]}
      </button>
    </p>
  );
}
