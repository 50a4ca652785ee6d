import { listOf } from '../../../common/formats/json-shape.ts';
import { asObject, fieldOf } from '../../../shared/as-object.ts';
import type { ListingChoice, ListingCopy } from '../../../shared/bridge/areas/release/play-store.ts';
import {
  hasCjkForLanguage,
  isHealthCategory,
  listingLimits,
  playCategories,
  playHealthFeatures,
  type StoreLanguage,
} from '../../../shared/records/publishing/store-choices.ts';
import { cutText } from '../../../shared/text/cut-text.ts';
import { parseModelJson } from '../../models/parse-model-json.ts';

export const listingChoices = { category: playCategories, health: playHealthFeatures };

const keywordsLimit = 100;

const textOf = (value: unknown) => (typeof value === 'string' ? value.trim() : '');
const oneLine = (value: unknown) => textOf(value).replace(/\s+/g, ' ');

/** Only the description may have paragraphs. */
export const listingText = (field: keyof typeof listingLimits, value: unknown): string =>
  field === 'description' ? textOf(value) : oneLine(value);

export function clipAtBoundary(text: string, limit: number): string {
  if (text.length <= limit) return text;
  const head = cutText(text, limit);
  const boundary = head.search(/[ ,，。、][^ ,，。、]*$/);
  return (boundary >= limit * 0.6 ? head.slice(0, boundary) : head).replace(/[\s,，、]+$/, '');
}

/** The store finds the title's words anyway, and counts every character. */
function mergeKeywords(keywords: readonly unknown[], title: string, language: StoreLanguage): string {
  const used = new Set(title.toLowerCase().split(/\s+/));
  const kept: string[] = [];
  for (const keyword of keywords.map(oneLine)) {
    if (!keyword || used.has(keyword.toLowerCase()) || hasCjkForLanguage(keyword, language)) continue;
    if ([...kept, keyword].join(',').length > keywordsLimit) continue;
    kept.push(keyword);
    used.add(keyword.toLowerCase());
  }
  return kept.join(',');
}

export function parseListingCopy(answer: string, language: StoreLanguage): ListingCopy {
  const given = asObject(parseModelJson(answer)) ?? {};
  const required = (field: keyof typeof listingLimits) => {
    const text = listingText(field, given[field]);
    if (!text) throw new Error(`Invalid generated field: ${field}`);
    return clipAtBoundary(text, listingLimits[field]);
  };
  const title = required('title');
  const category = playCategories.find((one) => one === given.category);
  const healthFeatures = [...new Set(listOf(given.healthFeatures))].flatMap(
    (id) => playHealthFeatures.find((one) => one === id) ?? [],
  );
  const iosSubtitle = clipAtBoundary(oneLine(given.iosSubtitle), 30);
  const keywords =
    typeof given.iosKeywords === 'string' ? given.iosKeywords.split(/[,，、]/) : given.iosKeywords;
  const iosKeywords = mergeKeywords(listOf(keywords), title, language);
  const questions = listOf(given.questions).map(textOf).filter(Boolean);
  return {
    language,
    title,
    shortDescription: required('shortDescription'),
    description: required('description'),
    ...(category && { category }),
    ...(isHealthCategory(category) && healthFeatures.length > 0 && { healthFeatures }),
    ...(iosSubtitle && iosSubtitle !== title && !hasCjkForLanguage(iosSubtitle, language) && { iosSubtitle }),
    ...(iosKeywords && { iosKeywords }),
    questions: questions.slice(0, 12).map((question) => cutText(question, 500)),
  };
}

export function parseListingChoices(answer: string, field: keyof typeof listingChoices): ListingChoice[] {
  const choices = new Map<string, ListingChoice>();
  for (const option of listOf(fieldOf(parseModelJson(answer), 'options'))) {
    const id = listingChoices[field].find((one) => one === (fieldOf(option, 'id') ?? option));
    const why = cutText(oneLine(fieldOf(option, 'why')), 60);
    if (id && !choices.has(id)) choices.set(id, { id, ...(why && { why }) });
  }
  return [...choices.values()].slice(0, 5);
}
