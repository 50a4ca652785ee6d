import { withoutSecrets } from '../../agent/secrets/capture-secrets.ts';
import { holdsMask } from '../../agent/secrets/secret-mask.ts';

const mark = '[REDACTED]';

/** A text as it may leave the computer. Redact before cutting: half of a secret would not be recognised. */
export const redacted = (text: string): string => withoutSecrets(text, mark);

/** Published as it is, such a text would show visitors a mark in place of something. */
export const holdsRedaction = (text: string): boolean => text.includes(mark) || holdsMask(text);
