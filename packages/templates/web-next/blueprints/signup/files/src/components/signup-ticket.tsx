"use client";

import { useState } from "react";
import { useTexts } from "@/i18n/client";
import { isSignup, personOf, type Signup, withSignup } from "@/lib/signups";
import { useStoredList } from "@/lib/use-stored-list";
import { SignupDone } from "./signup-done";
import { SignupForm } from "./signup-form";

/** The form in the shape of a ticket, and below it the signups so far. */
export function SignupTicket() {
  const text = useTexts();
  // The items are undefined until the list is known, which keeps the submit button disabled and
  // the list below hidden.
  const { items: signups, change } = useStoredList("__APP_SLUG__.signups", isSignup);
  // The signup just made, or undefined while the form shows. Going back to undefined mounts a new
  // form with empty fields.
  const [done, setDone] = useState<Signup>();

  // The answer goes back to SignupForm. Only a kept signup replaces the form; otherwise it stays
  // mounted and shows its storage message.
  function signUp(signup: Signup): boolean {
    // withSignup puts the new entry first and drops an older one of the same person. "Ann" with
    // 555-0100 and later "ann" with 5550100 both give "ann 5550100", so one entry remains. That
    // also keeps the list keys below distinct.
    const kept = change((all) => withSignup(all, signup));
    if (kept) setDone(signup);
    return kept;
  }

  return (
    <section id="signup" className="min-w-0 scroll-mt-6">
      <div className="rounded-3xl bg-sheet">
        <div className="p-6 sm:p-8">
          {done ? (
            <SignupDone signup={done} onAnother={() => setDone(undefined)} />
          ) : (
            <SignupForm ready={signups !== undefined} onSignUp={signUp} />
          )}
        </div>
        <div aria-hidden="true" className="-mx-3 -my-3 flex items-center gap-2">
          <span className="size-6 rounded-full bg-paper" />
          <span className="flex-1 border-t-2 border-dashed border-line" />
          <span className="size-6 rounded-full bg-paper" />
        </div>
        <p className="px-6 py-5 text-sm leading-relaxed text-soft sm:px-8">{text["storage.where"]}</p>
      </div>
      {signups && signups.length > 0 && (
        <div className="mt-8 px-6 text-sm sm:px-8">
          <h2 className="font-semibold">{text["list.title"]}</h2>
          <ul className="mt-1 divide-y divide-line">
            {signups.map((signup) => (
              <li key={personOf(signup)} className="flex gap-4 py-3">
                <span className="flex-1 wrap-anywhere">{signup.name}</span>
                <span className="text-soft tabular-nums">{signup.phone}</span>
                <span title={text["done.people"]} className="font-semibold tabular-nums">
                  × {signup.people}
                </span>
              </li>
            ))}
          </ul>
        </div>
      )}
    </section>
  );
}
