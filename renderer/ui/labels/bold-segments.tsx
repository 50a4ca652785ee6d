import type { ReactNode } from 'react';

/** A text of ours with what stands between double asterisks in bold. */
export const boldSegments = (text: string): ReactNode[] =>
  // biome-ignore lint/suspicious/noArrayIndexKey: the parts of a text never change places
  text.split('**').map((part, index) => (index % 2 ? <b key={index}>{part}</b> : part));
