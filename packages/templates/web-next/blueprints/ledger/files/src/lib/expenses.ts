export interface Expense {
  /** When it was noted, in milliseconds. It also tells one expense from another. */
  at: number;
  /** Hundredths of the currency, so that sums stay exact. */
  cents: number;
  note: string;
}

export function isExpense(value: unknown): value is Expense {
  const { at, cents, note }: Partial<Expense> = Object(value);
  return typeof at === "number" && typeof cents === "number" && typeof note === "string";
}

export const sum = (expenses: Expense[]) => expenses.reduce((total, { cents }) => total + cents, 0);

export const startOfDay = (at: number) => new Date(at).setHours(0, 0, 0, 0);

/** The expenses under the start of their day, the newest first. */
export function byDay(expenses: Expense[]): Map<number, Expense[]> {
  const days = new Map<number, Expense[]>();
  for (const expense of [...expenses].sort((a, b) => b.at - a.at)) {
    const day = startOfDay(expense.at);
    days.set(day, [...(days.get(day) ?? []), expense]);
  }
  return days;
}

/** Every day of the month of `today`, with what was spent on it. */
export function daysOfMonth(expenses: Expense[], today: number): { day: number; cents: number }[] {
  const [year, month] = [new Date(today).getFullYear(), new Date(today).getMonth()];
  const days = byDay(expenses);
  return Array.from({ length: new Date(year, month + 1, 0).getDate() }, (_, index) => {
    const day = new Date(year, month, index + 1).getTime();
    return { day, cents: sum(days.get(day) ?? []) };
  });
}
