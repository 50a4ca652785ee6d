export const hasChinese = (text: string): boolean => /[\u4e00-\u9fff]/.test(text);

/** An error's name, a line of a stack, JSON or a web status: nobody wrote this for a reader. */
export const isTechnical = (text: string): boolean =>
  /\b(?:Error|Exception)\b|\bat\s+\S+:\d+|\{"|HTTP \d{3}/.test(text);

const latinSentence = /[A-Za-z]{3,}(?:[\s,.:;'-]+[A-Za-z]{2,}){5,}/;

/** Chinese without signs of code and without a whole foreign sentence in it. */
export const looksFriendlyText = (text: string): boolean =>
  hasChinese(text) && !isTechnical(text) && !latinSentence.test(text);
