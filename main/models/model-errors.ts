import { fieldOf } from '../../shared/as-object.ts';
import type { Locale } from '../../shared/messages/languages.ts';
import { cloudTexts } from '../../shared/text/cloud-texts.ts';
import { isForUser, messageOf } from '../operations/errors.ts';

/** `other`: the service has failed for a reason of its own. */
type Kind = 'balance' | 'allowance' | 'rateLimit' | 'network' | 'auth' | 'timeout' | 'outage' | 'other';

export interface ModelError {
  kind?: Kind;
  /** For people. */
  text: string;
}

/** The text of a time-out is Chinese as it comes; what is said of a used-up allowance stands. */
export const modelErrorTexts: Record<Locale, Partial<Record<Kind, string>>> = {
  zh: {
    balance: '模型账户余额不足,请充值后再用',
    rateLimit: '调用过于频繁,稍后再试',
    network: '连不上模型服务,检查网络后再试',
    auth: '模型密钥无效或已过期',
    outage: '模型服务出了故障,稍后再试',
  },
  en: {
    balance: 'The model account is out of credit. Top it up and try again.',
    rateLimit: 'Too many requests. Please try again in a moment.',
    network: 'Cannot reach the model service. Check your network and try again.',
    auth: 'The model API key is invalid or has expired.',
    timeout: 'The model took too long to answer and was stopped.',
    outage: 'The model service has a problem. Please try again in a moment.',
  },
  id: {
    balance: 'Saldo akun model habis. Isi ulang lalu coba lagi.',
    rateLimit: 'Terlalu banyak permintaan. Coba lagi sebentar lagi.',
    network: 'Tidak bisa terhubung ke layanan model. Periksa jaringan lalu coba lagi.',
    auth: 'Kunci API model tidak valid atau sudah kedaluwarsa.',
    timeout: 'Model terlalu lama menjawab, jadi dihentikan.',
    outage: 'Layanan model sedang bermasalah. Coba lagi sebentar lagi.',
  },
};

/** What this side has seen itself of a service that doesn't answer. */
export class ModelFailure extends Error {
  readonly kind: 'timeout' | 'network';
  constructor(kind: ModelFailure['kind'], message: string) {
    super(message);
    this.kind = kind;
  }
}

/** The service's words say most, for a used-up allowance comes with the status of too many requests. */
function kindOf(failure: unknown, text: string): Kind | undefined {
  if (failure instanceof ModelFailure) return failure.kind;
  // Not the service's: a full disk may have a quota, too.
  if (isForUser(failure)) return undefined;
  if (cloudTexts.modelBalance.test(text)) return 'balance';
  if (cloudTexts.modelPace.test(text) && !/上限|限额/.test(text)) return 'rateLimit';
  if (cloudTexts.modelAllowance.test(text)) return 'allowance';
  if (fieldOf(failure, 'name') !== 'AI_APICallError') return undefined;
  const status = Number(fieldOf(failure, 'statusCode') ?? 0);
  if (status >= 500) return 'outage';
  // Without a refusal, no answer came or only a part of it.
  return status < 400 ? 'network' : kindsOfStatus[status];
}

const kindsOfStatus: Partial<Record<number, Kind>> = { 401: 'auth', 402: 'balance', 429: 'rateLimit' };

/** Why the model has failed, and a few plain words about it. */
export function humanizeModelError(failure: unknown, locale: Locale = 'zh'): ModelError {
  // The client tries more than once, and keeps the last failure whole.
  const last = fieldOf(failure, 'lastError') ?? failure;
  const text = messageOf(fieldOf(last, 'message') ?? last).trim();
  const kind = kindOf(last, text);
  return { kind, text: (kind && modelErrorTexts[locale][kind]) ?? text };
}
