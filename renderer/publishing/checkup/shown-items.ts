import type { StorePlatform } from '../../../shared/records/product-code.ts';
import type { CheckItem } from '../../../shared/records/publishing/publish-board.ts';

const isCommon = ({ id }: CheckItem) => id.startsWith('common.');

/** What concerns the platform or the website: the failures with the blocking ones first, and the rest. */
export function shownItems(items: readonly CheckItem[], platform: StorePlatform) {
  const shown = items.filter((item) =>
    isCommon(item)
      ? item === items.find(({ id }) => id === item.id)
      : item.target === platform || item.target === 'web',
  );
  const blocks = ({ severity }: CheckItem) => Number(severity === 'block');
  const failures = shown.filter(({ status }) => status === 'fail').sort((a, b) => blocks(b) - blocks(a));
  const rest = shown.filter(({ status }) => status !== 'fail');
  const skipped = rest.filter(({ status }) => status === 'skip').length;
  return { failures, rest, skipped, passed: rest.length - skipped };
}
