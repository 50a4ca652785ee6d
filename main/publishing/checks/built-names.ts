import type { AppIdentifiers, StackCandidate } from '../../../shared/records/product-code.ts';
import { androidIdentity } from './android/android-facts.ts';
import { checkContext } from './check-context.ts';
import { iosIdentity } from './ios/ios-facts.ts';

/** What an app is called in its packages, as the checkup reads it; nothing where its files leave that open. */
export async function builtNames(
  dir: string,
  { appRoot, stack }: Pick<StackCandidate, 'appRoot' | 'stack'>,
): Promise<Pick<AppIdentifiers, 'androidPackage' | 'iosBundleId'>> {
  if (stack === 'web') return {};
  const context = checkContext({ dir, appRoot, stack, targets: [] });
  const [android, ios] = await Promise.all([androidIdentity(context), iosIdentity(context)]);
  return { androidPackage: android?.value, iosBundleId: ios?.value };
}
