import { useSyncExternalStore } from "react";
import { startOfDay } from "./expenses";

function subscribe(onChange: () => void): () => void {
  const timer = setInterval(onChange, 30_000);
  return () => clearInterval(timer);
}

/** The start of the visitor's day, which moves on at midnight. The server doesn't know it. */
export function useToday(): number | undefined {
  return useSyncExternalStore(
    subscribe,
    () => startOfDay(Date.now()),
    () => undefined,
  );
}
