export const MAX_FILE_LINES = 300;
export const MAX_FUNCTION_LINES = 60;

/** A line break at the end opens one more line. */
export const lineCount = (text: string): number => text.split('\n').length;
