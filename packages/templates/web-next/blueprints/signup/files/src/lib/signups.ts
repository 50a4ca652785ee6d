export interface Signup {
  name: string;
  phone: string;
  people: number;
}

export const partySizes = [1, 2, 3, 4, 5, 6];

export function isSignup(value: unknown): value is Signup {
  const { name, phone, people }: Partial<Signup> = Object(value);
  return typeof name === "string" && typeof phone === "string" && typeof people === "number";
}

const digits = (phone: string) => phone.replace(/\D/g, "");

/** The first field that can't stay as it is. Phone numbers of any country are welcome. */
export function wrongField({ name, phone }: Signup): "name" | "phone" | undefined {
  if (!name) return "name";
  if (!/^\+?[\d\s().-]+$/.test(phone) || !/^\d{7,15}$/.test(digits(phone))) return "phone";
}

/** The same person is the same name with the same number. */
export const personOf = ({ name, phone }: Signup) => `${name.toLowerCase()} ${digits(phone)}`;

/** Whoever signs up again changes their signup and isn't counted twice. */
export function withSignup(signups: Signup[], signup: Signup): Signup[] {
  return [signup, ...signups.filter((other) => personOf(other) !== personOf(signup))];
}
