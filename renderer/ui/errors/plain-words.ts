export const hasChinese = (text: string): boolean => /[\u4e00-\u9fff]/.test(text);

/** An error's name, a line of a stack, JSON or a web status: nobody wrote this for a reader. */
export const isTechnical = (text: string): boolean =>
  /\b(?:Error|Exception)\b|\bat\s+\S+:\d+|\{"|HTTP \d{3}/.test(text);

/** As much as a person reads at a glance. */
export const shortText = 160;

const latinSentence = /[A-Za-z]{3,}(?:[\s,.:;'-]+[A-Za-z]{2,}){5,}/;

/** Chinese without signs of code. A short one may quote a foreign sentence; a long one with one in it is a log. */
export const looksFriendlyText = (text: string): boolean =>
  hasChinese(text) && !isTechnical(text) && (text.length <= shortText || !latinSentence.test(text));
