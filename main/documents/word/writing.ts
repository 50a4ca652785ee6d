import type { MediaMap } from '../media/load-media.ts';

export interface WritingOptions {
  /** For splicing into another document, where this one's numberings and link targets would be lost. */
  portable?: boolean;
  media?: MediaMap;
}

export interface Writing extends WritingOptions {
  /** How many lists have been written. */
  lists: number;
}
