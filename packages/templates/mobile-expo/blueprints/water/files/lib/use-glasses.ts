import { useEffect, useState } from "react";
import { AppState } from "react-native";
import { readStored, writeStored } from "./storage";

/** Glasses a day. */
export const goal = 8;

/** Each day is stored under its own date, so earlier days stay as they are. */
const nameOf = (day: Date) => `glasses-${day.getFullYear()}-${day.getMonth() + 1}-${day.getDate()}`;

/** `glasses` holds the time of each glass in milliseconds; stored, they stand one to a line. */
function readToday(): { day: Date; glasses: number[] } {
  const day = new Date();
  return { day, glasses: readStored(nameOf(day)).split("\n").map(Number).filter(Boolean) };
}

/** Today's glasses, the earliest first. After midnight the list starts empty. */
export function useGlasses() {
  const [today, setToday] = useState(readToday);
  const [failed, setFailed] = useState(false);

  useEffect(() => {
    const refresh = () => setToday(readToday());
    const timer = setInterval(refresh, 60_000);
    const waking = AppState.addEventListener("change", refresh);
    return () => {
      clearInterval(timer);
      waking.remove();
    };
  }, []);

  function change(update: (glasses: number[]) => number[]) {
    try {
      const { day, glasses } = readToday();
      writeStored(nameOf(day), update(glasses).join("\n"));
      setToday(readToday());
      setFailed(false);
    } catch {
      setFailed(true);
    }
  }

  return {
    ...today,
    failed,
    add: () => change((glasses) => [...glasses, Date.now()]),
    remove: (at: number) => change((glasses) => glasses.filter((other) => other !== at)),
  };
}
