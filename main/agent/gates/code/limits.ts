export const maxFileLines = 300;
export const maxFunctionLines = 60;

/** A line break at the end opens one more line. */
export const lineCount = (text: string): number => text.split('\n').length;
