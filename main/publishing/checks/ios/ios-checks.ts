import type { CheckItem } from '../../../../shared/records/publishing/publish-board.ts';
import { dependencyNames } from '../../../projects/stack/app-files.ts';
import { findExpoConfig } from '../../../projects/stack/names/expo-config.ts';
import type { CheckContext } from '../check-context.ts';
import type { CheckStack } from '../check-input.ts';
import { type CheckSpec, checkItem } from '../check-item.ts';
import { iosFacts } from './ios-facts.ts';
import { bundleIdRule, paymentsRule, tabletRule, usageDescriptionsRule } from './ios-rules.ts';
import { accountDeletionCheck, loginServicesCheck, placeholderCheck } from './review-checks.ts';
import { storeIconCheck } from './store-icon.ts';

const checkedStacks: readonly CheckStack[] = ['expo', 'react-native'];
const deferredStacks: readonly CheckStack[] = ['flutter', 'capacitor', 'ios-native'];

/** What the App Store's upload or review refuses. */
export const iosChecks = async (context: CheckContext): Promise<CheckItem[]> =>
  (await judge(context)).map((spec) => checkItem(context, 'ios', spec));

async function judge(context: CheckContext): Promise<CheckSpec[]> {
  if (deferredStacks.includes(context.stack)) return [{ id: 'ios.phase2', severity: 'info', status: 'skip' }];
  const isExpected = checkedStacks.includes(context.stack);
  const facts = isExpected ? await iosFacts(context) : undefined;
  if (!facts) {
    return [
      { id: 'ios.unsupported', severity: 'block', status: isExpected ? 'fail' : 'skip', reason: 'skip' },
    ];
  }
  const dependencies = await dependencyNames(context);
  const expo = context.stack === 'expo' ? await findExpoConfig(context) : undefined;
  return Promise.all([
    bundleIdRule(facts, context),
    usageDescriptionsRule(facts, dependencies),
    storeIconCheck(context, facts),
    accountDeletionCheck(context),
    loginServicesCheck(context, dependencies),
    ...(expo ? [tabletRule(expo, context), paymentsRule(dependencies), placeholderCheck(context)] : []),
  ]);
}
