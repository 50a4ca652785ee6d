/** An error's name, a line of a stack, JSON or a web status: nobody wrote this for a reader. */
const technical = /\b(?:Error|Exception)\b|\bat\s+\S+:\d+|\{"|HTTP \d{3}/;

/** Services speak to people in Chinese, and to programs in English. */
export const looksFriendlyText = (text: string): boolean =>
  /[\u4e00-\u9fff]/.test(text) && !technical.test(text);
