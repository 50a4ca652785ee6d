import type { CheckItem } from '../../../../shared/records/publishing/publish-board.ts';
import type { CheckContext } from '../check-context.ts';
import type { CheckStack } from '../check-input.ts';
import { type CheckSpec, checkItem, failsIf } from '../check-item.ts';
import { isInComment } from '../code/code-signals.ts';
import { type CodeMatch, placeOf, searchCode } from '../code/search-code.ts';
import { accountDeletionUrlCheck } from './account-deletion-url.ts';
import { androidFacts } from './android-facts.ts';
import { applicationIdRule, iconsRule, targetSdkRule, versionCodeRule } from './build-rules.ts';
import type { AndroidFacts } from './facts.ts';
import {
  mediaPermissionsCheck,
  permissionGroupCheck,
  sensitivePermissionsRule,
} from './permission-checks.ts';
import { permissionGroups } from './permission-groups.ts';

const androidStacks: readonly CheckStack[] = [
  'expo',
  'react-native',
  'flutter',
  'android-native',
  'capacitor',
];

/** Neither the developer's own computer nor the name of an XML namespace. */
const plainHttpAddress =
  /["'`]http:\/\/(?!localhost|127\.|10\.0\.2\.2|0\.0\.0\.0|schemas\.|www\.w3\.org)([^\s"'`/:]+)/;

/** What Google Play refuses or sends back. */
export async function androidChecks(context: CheckContext): Promise<CheckItem[]> {
  const isExpected = androidStacks.includes(context.stack);
  const facts = isExpected ? await androidFacts(context) : undefined;
  const specs: (CheckSpec | undefined)[] = facts
    ? await judge(context, facts)
    : [
        {
          id: 'android.unsupported',
          severity: 'block',
          status: isExpected ? 'fail' : 'skip',
          reason: 'skip',
        },
      ];
  return specs.flatMap((spec) => (spec ? [checkItem(context, 'android', spec)] : []));
}

const judge = (context: CheckContext, facts: AndroidFacts) =>
  Promise.all([
    applicationIdRule(facts, context),
    versionCodeRule(facts, context),
    targetSdkRule(facts),
    iconsRule(facts, context),
    sensitivePermissionsRule(facts),
    mediaPermissionsCheck(context, facts),
    ...permissionGroups.map((group) => permissionGroupCheck(context, facts, group)),
    cleartextCheck(context, facts),
    accountDeletionUrlCheck(context),
  ]);

async function cleartextCheck(context: CheckContext, facts: AndroidFacts): Promise<CheckSpec> {
  const isRefused = facts.hasInternet && !facts.cleartextAllowed;
  const counts = (found: CodeMatch) => !isInComment(found);
  const [use] = isRefused
    ? await searchCode(context, plainHttpAddress, { onlySource: true, limit: 1, counts })
    : [];
  return {
    id: 'android.cleartext',
    severity: 'warn',
    status: failsIf(use),
    vars: { host: use ? `${use.match[1]}(${placeOf(use)})` : '' },
    fix: { files: [facts.permissionFile], aiFixable: true },
  };
}
