/*
 * Collects name, phone and party size, and hands them on only once they pass wrongField. The
 * inputs are uncontrolled: the browser holds what is typed, and submit reads it through FormData.
 * The only state is the current problem, which picks the message to show and is cleared by the
 * next input.
 */
import { type ComponentProps, type SubmitEvent, useState } from "react";
import { useTexts } from "@/i18n/client";
import { partySizes, type Signup, wrongField } from "@/lib/signups";

interface Props {
  /** Sent before its script has loaded, the form would put name and number into the address. */
  ready: boolean;
  /** Answers whether the signup was kept; if not, what was typed stays. */
  onSignUp: (signup: Signup) => boolean;
}

export function SignupForm({ ready, onSignUp }: Props) {
  const text = useTexts();
  const [problem, setProblem] = useState<"name" | "phone" | "storage">();

  function submit(event: SubmitEvent<HTMLFormElement>) {
    event.preventDefault();
    const fields = new FormData(event.currentTarget);
    // NFKC turns full-width digits into plain ones, which the \d in wrongField needs: "０３" becomes
    // "03". Trimming makes a name of spaces empty, so it is refused.
    const signup = {
      name: String(fields.get("name")).trim(),
      phone: String(fields.get("phone")).normalize("NFKC").trim(),
      people: Number(fields.get("people")),
    };
    const wrong = wrongField(signup);
    // The selector relies on wrongField answering with the very name of an input.
    if (wrong) event.currentTarget.querySelector<HTMLInputElement>(`[name=${wrong}]`)?.focus();
    // onSignUp runs only if no field is wrong. When it answers false the problem becomes
    // "storage", and the form stays with its values.
    setProblem(wrong ?? (onSignUp(signup) ? undefined : "storage"));
  }

  return (
    <form onSubmit={submit} onInput={() => setProblem(undefined)} className="grid gap-5">
      <h2 className="text-2xl font-bold tracking-tight">{text["form.title"]}</h2>
      <Field
        name="name"
        autoComplete="name"
        maxLength={60}
        label={text["form.name"]}
        problem={problem === "name" && text["form.badName"]}
      />
      <Field
        name="phone"
        type="tel"
        autoComplete="tel"
        maxLength={24}
        label={text["form.phone"]}
        problem={problem === "phone" && text["form.badPhone"]}
      />
      <PartySize />
      {problem === "storage" && (
        <p role="alert" className="text-sm text-warn">
          {text["storage.failed"]}
        </p>
      )}
      <button
        type="submit"
        disabled={!ready}
        className="mt-1 h-12 cursor-pointer rounded-full bg-accent font-semibold text-sheet transition hover:brightness-110 active:scale-98"
      >
        {text["form.submit"]}
      </button>
    </form>
  );
}

/**
 * Wraps the input in its label, which ties the two together without an id. The remaining props are
 * spread first, so aria-invalid and the classes set here win over any passed in.
 */
function Field({
  label,
  problem,
  ...input
}: { label: string; problem: string | false } & ComponentProps<"input">) {
  return (
    <label className="grid gap-1.5 text-sm font-medium">
      {label}
      <input
        {...input}
        aria-invalid={Boolean(problem)}
        className="h-12 min-w-0 rounded-xl border border-line bg-paper/50 px-4 text-base font-normal -outline-offset-1 aria-invalid:border-warn"
      />
      {problem && (
        <span role="alert" className="font-normal text-warn">
          {problem}
        </span>
      )}
    </label>
  );
}

/**
 * The radios share the name "people", so just one can be checked, and sr-only hides them from view
 * but not from the keyboard. Size 1 starts checked and must stay in partySizes: with nothing
 * checked, submit would read null and turn it into 0.
 */
function PartySize() {
  const text = useTexts();
  return (
    <fieldset>
      <legend className="text-sm font-medium">{text["form.people"]}</legend>
      <div className="mt-1.5 flex gap-1.5">
        {partySizes.map((size) => (
          <label
            key={size}
            className="grid h-11 flex-1 cursor-pointer place-items-center rounded-xl border border-line font-semibold outline-offset-2 outline-accent hover:border-ink has-checked:border-ink has-checked:bg-ink has-checked:text-sheet has-focus-visible:outline-2"
          >
            <input type="radio" name="people" value={size} defaultChecked={size === 1} className="sr-only" />
            {size}
          </label>
        ))}
      </div>
    </fieldset>
  );
}
