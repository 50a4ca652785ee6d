import { asJsonObject, textsOf } from '../../common/formats/json-shape.ts';
import { isJsonObject, type JsonObject } from '../../shared/as-object.ts';
import type { InspirationCard, InspirationResult } from '../../shared/bridge/areas/cloud.ts';
import { cutText } from '../../shared/text/cut-text.ts';

const limits = { cards: 12, highlights: 6, regions: 60, name: 80, sentence: 200 };

/** What the cloud has found was written by strangers, and goes on to the screen and into a prompt. */
export function readInspiration(answer: unknown): InspirationResult {
  const { category_label, cards, queries, cached } = asJsonObject(answer);
  const all = (Array.isArray(cards) ? cards : []).filter(isJsonObject).map(readCard);
  // A card is ticked by its name.
  const named = [...Map.groupBy(all, ({ name }) => name)].flatMap(([name, [first]]) =>
    name && first ? [first] : [],
  );
  return {
    category_label: line(category_label, limits.name),
    cards: named.slice(0, limits.cards),
    queries: lines(queries, limits.cards),
    cached: cached === true,
  };
}

function readCard(card: JsonObject): InspirationCard {
  return {
    name: line(card.name, limits.name),
    tagline: line(card.tagline, limits.sentence),
    highlights: lines(card.highlights, limits.highlights),
    url: webAddress(card.url)?.href,
    icon: pictureAddress(card.icon),
    kind: card.kind === 'web-game' ? card.kind : undefined,
    audience: line(card.audience, limits.name) || undefined,
    rating: amount(card.rating),
    rating_count: amount(card.rating_count),
    installs: line(card.installs, 20) || undefined,
    mentions: amount(card.mentions),
    regions: Array.isArray(card.regions)
      ? lines(card.regions, limits.regions).filter((region) =>
          /^(play|(appstore|play)-[a-z]{2})$/.test(region),
        )
      : undefined,
  };
}

/** One line without invisible characters, so that a prompt holds just what the card shows. */
function line(value: unknown, length: number): string {
  if (typeof value !== 'string') return '';
  return cutText(
    value
      .replace(/\p{Cf}/gu, '')
      .replace(/[\s\p{Cc}]+/gu, ' ')
      .trim(),
    length,
  );
}

const lines = (value: unknown, count: number): string[] =>
  [...new Set(textsOf(value).map((text) => line(text, limits.sentence)))].filter(Boolean).slice(0, count);

const amount = (value: unknown) => (typeof value === 'number' && value > 0 ? value : undefined);

function webAddress(value: unknown): URL | undefined {
  const url = typeof value === 'string' ? URL.parse(value) : null;
  return url && /^https?:$/.test(url.protocol) && !url.username && !url.password ? url : undefined;
}

/** A picture loads without a click: only from a public name, never from a number or this computer. */
function pictureAddress(value: unknown): string | undefined {
  const url = webAddress(value);
  const isPublic =
    url?.protocol === 'https:' && /\.(?!(local|localhost|invalid)$)[a-z][a-z\d-]+$/.test(url.hostname);
  return isPublic ? url.href : undefined;
}
