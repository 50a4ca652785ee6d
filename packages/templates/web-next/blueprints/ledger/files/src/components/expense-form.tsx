/*
 * Takes an amount and a note and hands them on as an expense. The inputs keep their own values;
 * submit() reads them from the form, turns the amount into cents and asks onAdd to store the
 * result. The form is emptied only after onAdd has answered true.
 */
import { type ComponentProps, type SubmitEvent, useRef, useState } from "react";
import { useLanguage, useTexts } from "@/i18n/client";
import type { Expense } from "@/lib/expenses";
import { currencySign, parseCents } from "@/lib/money";

interface Props {
  /** Sent before its script has loaded, the form would lose what was typed. */
  ready: boolean;
  /** Answers whether the expense was kept; if not, what was typed stays. */
  onAdd: (expense: Expense) => boolean;
}

export function ExpenseForm({ ready, onAdd }: Props) {
  const text = useTexts();
  const language = useLanguage();
  const amount = useRef<HTMLInputElement>(null);
  // The problem is itself a dictionary key, so the message is simply text[problem].
  const [problem, setProblem] = useState<"form.badAmount" | "storage.failed">();

  function submit(event: SubmitEvent<HTMLFormElement>) {
    event.preventDefault();
    const fields = new FormData(event.currentTarget);
    // The language decides what a dot means: "1.200" is 120000 cents in Indonesian, but is refused
    // in English for its three decimals.
    const cents = parseCents(String(fields.get("amount")), language);
    // Done before the checks, so the cursor is back in the amount whether the expense is kept or
    // not.
    amount.current?.focus();
    // parseCents gives undefined for zero and for an empty field too, so neither gets into the
    // book.
    if (!cents) return setProblem("form.badAmount");
    // The time becomes the expense's identity as well as its date.
    if (!onAdd({ at: Date.now(), cents, note: String(fields.get("note")).trim() }))
      return setProblem("storage.failed");
    setProblem(undefined);
    // This works because nothing is awaited before it: React clears currentTarget once the handler
    // has returned.
    event.currentTarget.reset();
  }

  return (
    <form
      aria-label={text["form.title"]}
      onSubmit={submit}
      autoComplete="off"
      className="grid gap-5 rounded-3xl bg-sheet p-6 shadow-xl shadow-cover/10"
    >
      <Field
        label={text["form.amount"]}
        sign={currencySign}
        ref={amount}
        name="amount"
        inputMode="decimal"
        placeholder="0"
        aria-invalid={problem === "form.badAmount"}
      />
      <Field label={text["form.note"]} name="note" maxLength={80} placeholder={text["form.noteHint"]} />
      {problem && (
        <p role="alert" className="text-sm text-warn">
          {text[problem]}
        </p>
      )}
      <button
        type="submit"
        disabled={!ready}
        className="h-12 cursor-pointer rounded-full bg-lime font-semibold text-cover transition hover:brightness-95 active:scale-98"
      >
        {text["form.add"]}
      </button>
    </form>
  );
}

/** A line to write on. With the `sign` of a currency it is written large. */
function Field({ label, sign, ...input }: { label: string; sign?: string } & ComponentProps<"input">) {
  // The label wraps its input, so no id is needed to tie them. The ref travels among the other
  // props and must reach the input, or the form could not focus it.
  return (
    <label>
      <span className="text-sm text-soft">{label}</span>
      <span className="mt-1 flex items-baseline gap-2 border-b-2 border-line focus-within:border-accent">
        {sign && <span className="text-xl font-semibold text-soft">{sign}</span>}
        <input
          {...input}
          className={`w-full min-w-0 py-2 outline-none placeholder:text-soft/70 ${sign ? "text-3xl font-semibold" : ""}`}
        />
      </span>
    </label>
  );
}
