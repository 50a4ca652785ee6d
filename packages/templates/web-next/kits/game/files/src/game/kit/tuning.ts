import { tune } from "../tune";
import { texts } from "./texts";

interface TunedValue {
  /** A key of the dictionaries, or the words themselves. */
  label: string;
  min: number;
  max: number;
  step: number;
  value: number;
}

const values: Record<string, TunedValue> = tune;

/** Tells the window around the game which values it may offer for tuning. */
function announce(): void {
  const words = new Map(Object.entries(texts()));
  const items = Object.entries(values).map(([key, entry]) => ({
    key,
    ...entry,
    label: words.get(entry.label) ?? entry.label,
  }));
  window.parent.postMessage({ type: "tova-tune:schema", items }, "*");
}

/** `tova-tune:set` with {values} changes them while the game runs; only saving changes the file. */
function take(changes: unknown): void {
  for (const [key, value] of Object.entries(changes ?? {})) {
    const entry = Object.hasOwn(values, key) ? values[key] : undefined;
    if (entry && Number.isFinite(value)) entry.value = Math.min(entry.max, Math.max(entry.min, value));
  }
}

export function listenToTuning(): () => void {
  if (window.parent === window) return () => {};
  const hear = (event: MessageEvent) => {
    if (event.source !== window.parent) return;
    if (event.data?.type === "tova-tune:hello") announce();
    if (event.data?.type === "tova-tune:set") take(event.data.values);
  };
  window.addEventListener("message", hear);
  announce();
  return () => window.removeEventListener("message", hear);
}
