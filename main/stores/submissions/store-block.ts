import { textsOf } from '../../../common/formats/json-shape.ts';
import { asObject, textOrEmpty } from '../../../shared/as-object.ts';
import type { StoreBlock } from '../../../shared/records/publishing/submission.ts';
import { CloudError } from '../../operations/errors.ts';

/** The cloud's refusal to submit an app that the store has no record of; null for every other failure. */
export function readStoreAppMissing(error: unknown): StoreBlock | null {
  if (!(error instanceof CloudError)) return null;
  const { code, message } = error;
  const data = asObject(error.data) ?? {};
  if (code === 'play_app_missing') {
    return {
      code,
      message,
      package: textOrEmpty(data.package),
      aab_url: textOrEmpty(data.aab_url) || null,
      shared: Boolean(data.shared),
      notified: Boolean(data.notified),
    };
  }
  if (code !== 'asc_app_missing') return null;
  const block = { code, message, package: textOrEmpty(data.bundle_id), aab_url: null } as const;
  const asc = { names: textsOf(data.names), sku: textOrEmpty(data.sku), locale: textOrEmpty(data.locale) };
  return data.self === true && asc.names.length > 0 && asc.sku && asc.locale
    ? { ...block, shared: false, notified: false, asc }
    : { ...block, shared: true, notified: true };
}
