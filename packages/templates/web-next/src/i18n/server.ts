import { cookies, headers } from "next/headers";
import { type Language, pickLanguage } from "./config";
import { dictionaries, type Texts } from "./dictionaries";

/** The visitor's language: what they chose before, else what their browser asks for. */
export async function getLanguage(): Promise<Language> {
  const chosen = (await cookies()).get("lang")?.value;
  const accepted = (await headers()).get("accept-language") ?? "";
  return pickLanguage([chosen, ...accepted.split(",").map((entry) => entry.split(";")[0])]);
}

/** The texts for components that run on the server; others take `useTexts`. */
export async function getTexts(): Promise<Texts> {
  return dictionaries[await getLanguage()];
}
