import { DEFAULT_LANGUAGE } from "@/i18n/config";

/** One currency for the whole book: choosing another language must not change what was spent. */
const currency = { zh: "CNY", en: "USD", id: "IDR" }[DEFAULT_LANGUAGE];

const formatter = (language: string, decimals: number) =>
  new Intl.NumberFormat(language, {
    style: "currency",
    currency,
    currencyDisplay: "narrowSymbol",
    minimumFractionDigits: decimals,
    maximumFractionDigits: decimals,
  });

export const currencySign = formatter("en", 0).format(0).replace("0", "").trim();

export function formatMoney(cents: number, language: string): string {
  const whole = currency === "IDR" && cents % 100 === 0;
  return formatter(language, whole ? 0 : 2).format(cents / 100);
}

/** The hundredths in "12.5", "12,50" or "1,200" (in Indonesian "1.200"); undefined for what is no amount. */
export function parseCents(typed: string, language: string): number | undefined {
  const thousands = language === "id" ? /\.(?=\d{3}(\D|$))/g : /,(?=\d{3}(\D|$))/g;
  const plain = typed.normalize("NFKC").trim().replace(thousands, "").replace(/[,。]/, ".");
  if (!/^\d{0,11}(\.\d{0,2})?$/.test(plain)) return undefined;
  return Math.round(Number(plain) * 100) || undefined;
}
