import type {
  AppleBindQuestion,
  AppleBindState,
} from '../../../../../shared/bridge/areas/release/app-store.ts';

export const appleBindSteps = ['login', 'keygen', 'team', 'ask', 'binding'] as const;

/** -1 for a step at which nothing runs. */
export const appleBindStepIndex = (step: AppleBindState['step']): number =>
  (appleBindSteps as readonly string[]).indexOf(step);

export const isAppleBindRunning = ({ step }: AppleBindState): boolean => appleBindStepIndex(step) >= 0;

const failureCodes = [
  'not_admin',
  'key_limit',
  'page_changed',
  'download_failed',
  'login_timeout',
  'cert_limit',
  'busy',
] as const;

export const bindFailureKey = (code: string) =>
  `apple.err.${failureCodes.find((known) => known === code) ?? 'bind_failed'}` as const;

/** What is sent for the typed words; nothing while they don't answer the question. */
export function bindAnswerOf(ask: AppleBindQuestion, typed: { phone: string; teamId: string }) {
  const phone = typed.phone.trim();
  const teamId = typed.teamId.trim().toUpperCase();
  if (ask.phone && !/^\+?[\d ()-]{6,24}$/.test(phone)) return undefined;
  if (ask.teamId && !/^[A-Z\d]{10}$/.test(teamId)) return undefined;
  return { ...(ask.phone && { phone }), ...(ask.teamId && { teamId }) };
}

export interface BindFacts {
  /** The person's own account is connected. */
  hasOwn: boolean;
  /** The state came about while the person was watching, and no key was entered by hand since. */
  isNews: boolean;
  /** The accounts were read again after the bind had ended. */
  listed: boolean;
}

/** The main process keeps how the last bind ended, also after the account was disconnected or entered by hand. */
export function isBindOutdated({ step }: AppleBindState, { hasOwn, isNews, listed }: BindFacts): boolean {
  if (step === 'done') return !hasOwn && listed;
  return (step === 'failed' || step === 'canceled') && hasOwn && !isNews;
}
