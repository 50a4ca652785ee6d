import type { Locale } from '../../shared/messages/languages.ts';
import { cloudTexts } from '../../shared/text/cloud-texts.ts';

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

function kindOf(text: string): Kind | undefined {
  if (text.includes('LLM call timeout')) return 'timeout';
  if (cloudTexts.modelBalance.test(text)) return 'balance';
  // A quota that is used up comes with the same status, and its own words say more.
  if (cloudTexts.modelPace.test(text) && !/上限|限额/.test(text)) return 'rateLimit';
  if (/econnrefused|enotfound|fetch failed|network/i.test(text)) return 'network';
  // The client's words for a connection that was never made, and for one cut in mid-answer.
  if (/cannot connect to api|failed to process successful response/i.test(text)) return 'network';
  if (/invalid api key|authentication|401|鉴权/i.test(text)) return 'auth';
  if (cloudTexts.modelAllowance.test(text)) return 'allowance';
  if (/^(?:http 5\d\d|internal server error|bad gateway|service unavailable|gateway time-?out)\b/i.test(text))
    return 'outage';
  return undefined;
}

/** What the client puts around the service's own words when it has tried more than once. */
const attempts =
  /^Failed after \d+ attempts?(?:\. Last error:| with non-retryable error:)\s*'?(?:AI_\w+: )?(.*?)'?$/is;

/** Why the model has failed, and a few plain words about it. */
export function humanizeModelError(text: string, locale: Locale = 'zh'): ModelError {
  const reason = text.replace(attempts, '$1').trim();
  const kind = kindOf(reason);
  return { kind, text: (kind && modelErrorTexts[locale][kind]) ?? reason };
}
