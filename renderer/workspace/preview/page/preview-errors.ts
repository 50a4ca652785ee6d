import { cutText } from '../../../../shared/text/cut-text.ts';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { currentT } from '../../../ui/language/locale.ts';
import type { PreviewError } from '../../state/endpoint.ts';

const mostErrors = 5;

/** The same list when the error adds nothing to it. */
export function withError(errors: readonly PreviewError[], error: PreviewError): readonly PreviewError[] {
  const isKnown = errors.some(({ message }) => message === error.message);
  return isKnown || errors.length >= mostErrors ? errors : [...errors, error];
}

export function errorHeadline(errors: readonly PreviewError[]): string {
  const line = errors[0]?.message.trim().split('\n', 1)[0]?.trim() ?? '';
  const headline = line.length > 120 ? `${cutText(line, 120)}…` : line;
  return errors.length > 1 ? `${headline} (+${errors.length - 1})` : headline;
}

export const previewErrorLines = (errors: readonly PreviewError[]): string =>
  errors.map(({ path, kind, message }) => `- [${path}] ${kind}: ${message}`).join('\n');

/** The message that asks the agent to repair them. */
export const fixErrorsPrompt = (errors: readonly PreviewError[]): string =>
  `${currentT(workspaceMessages)('chat.fixPreviewPrompt')}\n${previewErrorLines(errors)}`;
