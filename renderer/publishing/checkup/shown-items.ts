import type { StorePlatform } from '../../../shared/records/product-code.ts';
import type { CheckItem } from '../../../shared/records/publishing/publish-board.ts';

export interface ShownItem {
  item: CheckItem;
  /** Tells it from the same check of the other system. */
  os?: StorePlatform;
}

const isCommon = ({ id }: CheckItem) => id.startsWith('common.');

/** What concerns the platform, or all of them: the failures with the blocking ones first, and the rest. */
export function shownItems(items: readonly CheckItem[], platform?: StorePlatform) {
  const kept = items.filter((item) =>
    isCommon(item)
      ? item === items.find(({ id }) => id === item.id)
      : !platform || item.target === platform || item.target === 'web',
  );
  const shown = kept.map((item): ShownItem => {
    const hasTwin = kept.some((other) => other !== item && other.id === item.id);
    return !platform && hasTwin && item.target !== 'web' ? { item, os: item.target } : { item };
  });
  const blocks = ({ item }: ShownItem) => Number(item.severity === 'block');
  const failures = shown.filter(({ item }) => item.status === 'fail').sort((a, b) => blocks(b) - blocks(a));
  const rest = shown.filter(({ item }) => item.status !== 'fail');
  const skipped = rest.filter(({ item }) => item.status === 'skip').length;
  return { failures, rest, skipped, passed: rest.length - skipped };
}
