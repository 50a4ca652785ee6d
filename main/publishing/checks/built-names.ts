import type { AppIdentifiers, StackCandidate } from '../../../shared/records/product-code.ts';
import { androidIdentity } from './android/android-facts.ts';
import { checkContext } from './check-context.ts';
import { iosIdentity } from './ios/ios-facts.ts';

type App = Pick<StackCandidate, 'appRoot' | 'stack'>;

/** What an app is called in its packages, as the checkup reads it; nothing where its files leave that open. */
export async function builtNames(
  dir: string,
  app: App,
): Promise<Pick<AppIdentifiers, 'androidPackage' | 'iosBundleId'>> {
  const context = contextOf(dir, app);
  if (!context) return {};
  const [android, ios] = await Promise.all([androidIdentity(context), iosIdentity(context)]);
  return { androidPackage: android?.value, iosBundleId: ios?.value };
}

/** The file in which the Android package gets its name, from the app's folder. */
export async function packageNameFile(dir: string, app: App): Promise<string | undefined> {
  const context = contextOf(dir, app);
  return context && (await androidIdentity(context))?.file;
}

const contextOf = (dir: string, { appRoot, stack }: App) =>
  stack === 'web' ? undefined : checkContext({ dir, appRoot, stack, targets: [] });
