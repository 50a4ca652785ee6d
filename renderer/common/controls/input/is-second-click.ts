/** When the first half of a double click has changed the screen, the second was meant for what stood there before. */
export const isSecondClick = ({ detail }: { detail: number }): boolean => detail > 1;
