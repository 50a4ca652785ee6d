import { fieldOf } from '../../../shared/as-object.ts';
import { cloudTexts } from '../../../shared/text/cloud-texts.ts';
import { noConnection } from '../../../shared/text/no-connection.ts';
import { basicMessages } from '../../messages/basic/basic-messages.ts';
import { currentT } from '../language/locale.ts';
import { looksFriendlyText } from './plain-words.ts';
import { rememberRawError } from './raw-errors.ts';
import { describeReleaseError, type FriendlyText, type ReleaseTranslate } from './release-errors.ts';

/** A failure whose message is written for the person and shown as it is. */
export class UserError extends Error {
  readonly forUser = true;
}

/** Causes that people can do something about, looked for before anything else. */
const friendlyErrorPatterns = [
  ['perr.googleKey', cloudTexts.googleKey],
  ['perr.buildTrigger', /触发构建机失败/],
  ['perr.webConflict', /Vercel\b.*\b409\b.*already exists/i],
  ['perr.login', /\b401\b|unauthori[zs]ed|not (?:logged|signed) in|token (?:has )?expired|JWT expired/i],
  ['perr.network', noConnection],
] as const;

/** Whose service failed, when nothing better is known. */
const serviceErrorPatterns = [
  ['perr.apple', /App Store Connect|appstoreconnect|\bASC\b|苹果返回/i],
  ['perr.google', /Google Play|googleapis|androidpublisher|Play Console/i],
  [
    'perr.server',
    /HTTP 5\d\d\b|\b50[0-4]\b|PGRST|duplicate key|violates|relation .* does not exist|Internal Server Error|Bad Gateway|Service Unavailable/i,
  ],
] as const;

const bridgePrefix = /^Error invoking remote method '[^']*':\s*(?:Error:\s*)?/;
const statusSuffix = /\s*[(（](?:(?:HTTP|苹果返回|Google ?返回)\s*)?\d{3}[)）]\s*$/;

/** The message of anything caught, without what the bridge puts before it. */
export function errorMessageText(failure: unknown): string {
  const message = fieldOf(failure, 'message');
  const whole = typeof message === 'string' ? message : String(failure);
  return whole.replace(bridgePrefix, '').trim() || whole;
}

/** What to show the person for anything caught, in the window's language. */
export function friendlyError(failure: unknown): string {
  const message = errorMessageText(failure);
  const { text, raw } =
    fieldOf(failure, 'forUser') === true && message.trim()
      ? withoutStatus(message)
      : classifyError(message, currentT(basicMessages));
  if (raw !== undefined && raw !== text) rememberRawError(text, raw);
  return text;
}

function classifyError(message: string, t: ReleaseTranslate): FriendlyText {
  const raw = message.trim();
  if (!raw) return { text: t('perr.generic') };
  const release = describeReleaseError(raw, t);
  if (release.kind) return { text: release.text, raw };
  const cause = friendlyErrorPatterns.find(([, pattern]) => pattern.test(raw));
  if (cause) return { text: t(cause[0]), raw };
  const plain = withoutStatus(raw);
  if (looksFriendlyText(plain.text)) return plain;
  const service = serviceErrorPatterns.find(([, pattern]) => pattern.test(raw));
  return { text: t(service ? service[0] : 'perr.generic'), raw };
}

/** A sentence for people sometimes ends in the status it came with. */
function withoutStatus(text: string): FriendlyText {
  const rest = text.replace(statusSuffix, '');
  return rest && rest !== text ? { text: rest, raw: text } : { text };
}
