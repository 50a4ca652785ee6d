import { withoutSecrets } from '../../agent/secrets/capture-secrets.ts';

/** A text as it may leave the computer. Redact before cutting: half of a secret would not be recognised. */
export const redacted = (text: string): string => withoutSecrets(text, '[REDACTED]');
