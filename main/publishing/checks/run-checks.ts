import type { CheckItem } from '../../../shared/records/publishing/publish-board.ts';
import { androidChecks } from './android/android-checks.ts';
import { checkContext } from './check-context.ts';
import type { CheckInput } from './check-input.ts';
import { commonChecks } from './common/common-checks.ts';
import { iosChecks } from './ios/ios-checks.ts';
import { webChecks } from './web-checks.ts';

/** Looks at a product's code as the stores would. Only reads. */
export async function runChecks(input: CheckInput): Promise<CheckItem[]> {
  const context = checkContext(input);
  const targets = [...new Set(input.targets)];
  const groups = await Promise.all([
    targets.includes('android') ? androidChecks(context) : [],
    targets.includes('ios') ? iosChecks(context) : [],
    targets.includes('web') ? webChecks(context) : [],
  ]);
  const items = groups.flat();
  const live = targets.filter((target) =>
    items.some((item) => item.target === target && item.status !== 'skip'),
  );
  const apps = live.filter((target) => target !== 'web');
  return [...items, ...(await commonChecks(context, live.length > 0 ? live : targets, apps))];
}
