import type { Setting } from '../../projects/stack/names/setting.ts';
import { type CheckSpec, failsIf, leftToBuild, unknownValue } from './check-item.ts';

/** Suggested where no store knows the app yet. */
const sampleId = 'com.yourcompany.app';

/** Whether an app still calls itself as its template or a guide does, and so would many others. */
const isSampleId = (id: string): boolean =>
  /(?:^|\.)(?:example|my-?company|your-?(?:company|name|domain|app)?)(?:\.|$)/i.test(id);

/** What a store asks of an app's name. */
interface StoreName {
  form: RegExp;
  /** The name that the app has had so far. */
  known?: string;
  /** An app that people have keeps its name, whatever that is. */
  isLive: boolean;
}

/** To a store another name is another app. */
export function nameRule(id: string, { value, by, file }: Setting, store: StoreName): CheckSpec {
  // A sample stays one, whatever its variables say.
  const name = by && isSampleId(by) ? by : value;
  if (!name && by) return leftToBuild(id, { by });
  const reason = faultOf(name, store);
  return {
    id,
    severity: 'block',
    status: failsIf(reason),
    reason,
    vars: { id: name ?? unknownValue, prev: store.known ?? sampleId },
    fix: { files: [file], aiFixable: true },
  };
}

function faultOf(name: string | undefined, { form, known, isLive }: StoreName): string | undefined {
  if (!name) return 'missing';
  if (!isLive && isSampleId(name)) return 'example';
  if (!form.test(name)) return 'invalid';
  return known && known !== name ? 'mismatch' : undefined;
}
