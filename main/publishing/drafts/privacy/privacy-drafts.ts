import { asObject, fieldOf } from '../../../../shared/as-object.ts';
import {
  type PrivacyDataType,
  type PrivacyItem,
  type PrivacyPurpose,
  privacyDataTypes,
  privacyPurposes,
} from '../../../../shared/records/publishing/store-choices.ts';
import { cutText } from '../../../../shared/text/cut-text.ts';
import type { Model } from '../../../models/model.ts';
import { parseModelJson } from '../../../models/parse-model-json.ts';
import { PublishError } from '../../errors.ts';
import { askForDraft, withoutFence } from '../ask-for-draft.ts';

interface AboutApp {
  appName: string;
  language: string;
  /** From `privacyContext`. */
  context: string;
}

export async function draftPrivacyPolicy(
  model: Model,
  { context, ...about }: AboutApp & { email: string },
): Promise<string> {
  const task = { kind: 'privacy-draft', ...about, day: new Date().toISOString().slice(0, 10) } as const;
  const request = { prompt: context, maxTokens: 16_000, seconds: 300, thinking: true };
  for (let attempt = 0; attempt < 2; attempt++) {
    const text = withoutFence(await askForDraft(model, task, request));
    if (text.length >= 200) return text;
  }
  throw new PublishError('pubb.privacy.empty');
}

/** Answers to the App Store's questions about the data that an app collects. */
export async function suggestAppPrivacy(
  model: Model,
  { context, ...about }: AboutApp & { hints: object },
): Promise<PrivacyItem[]> {
  const request = { prompt: context, maxTokens: 16_000, seconds: 180, thinking: true };
  const ask = () => askForDraft(model, { kind: 'app-privacy', ...about }, request);
  return privacyItemsOf(fieldOf(parseModelJson((await ask()).trim() || (await ask())), 'items'));
}

/** One item for each of Apple's data types, whatever else a model names and however often. */
function privacyItemsOf(entries: unknown): PrivacyItem[] {
  const items = new Map<PrivacyDataType, PrivacyItem>();
  for (const entry of Array.isArray(entries) ? entries.map(asObject) : []) {
    const category = privacyDataTypes.find((type) => type === entry?.category);
    if (!entry || !category) continue;
    const earlier = items.get(category);
    const notes = [earlier?.note, typeof entry.note === 'string' && entry.note.trim()];
    const note = cutText(notes.filter(Boolean).join(';'), 200);
    items.set(category, {
      category,
      purposes: [...new Set([...(earlier?.purposes ?? []), ...purposesOf(entry.purposes)])],
      linked: entry.linked !== false || earlier?.linked === true,
      ...(note && { note }),
    });
  }
  return [...items.values()];
}

function purposesOf(named: unknown): PrivacyPurpose[] {
  const known = [named].flat().flatMap((name) => privacyPurposes.filter((purpose) => purpose === name));
  return known.length > 0 ? known : ['APP_FUNCTIONALITY'];
}
