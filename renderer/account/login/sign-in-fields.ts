export const shortestPassword = 8;
const shortestCode = 6;
const longestCode = 8;

/** Something before one at sign, and a domain with a full stop inside. */
export const isEmail = (text: string): boolean => /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(text.trim());

/** A code as it may be typed or pasted: with spaces, dashes or words around it. */
export const codeDigits = (typed: string): string => typed.replace(/\D/g, '').slice(0, longestCode);

export const canFinish = (code: string, password: string): boolean =>
  code.length >= shortestCode && password.length >= shortestPassword;
