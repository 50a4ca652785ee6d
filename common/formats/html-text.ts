import { parseEntities } from 'parse-entities';

/** The characters that the text of a page or of an attribute stands for, also those that only HTML has names for. */
export const decodeHtml = (text: string): string => text.replace(/&#?\w+;/g, (one) => parseEntities(one));
