import { cutText } from '../../../shared/text/cut-text.ts';
import { messageOf } from '../../operations/errors.ts';

/** A failure as the cloud takes it in a report. */
export const taskFailure = (error: unknown) => ({ error: cutText(messageOf(error) || String(error), 900) });
