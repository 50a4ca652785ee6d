import { isUnderWay } from './release-tasks.ts';
import type { Standing } from './standing.ts';

/** What stands in the way of starting the test, as keys of texts. */
export function testRequirements({ workflow, draft, dirty, emails, isClosedTest }: Standing) {
  const [syncing, failed] = [isUnderWay(workflow.testers), workflow.testers?.status === 'failed'];
  const hasMarkets = draft.markets.test.length > 0;
  const unsynced = syncing ? 'release.testWaitSync' : 'release.testSubmitSetup';
  const wanted = [
    !hasMarkets && 'release.testMissingMarkets',
    !emails.length && 'release.testMissingEmails',
    dirty && 'release.testSaveSetup',
    !dirty &&
      emails.length > 0 &&
      !workflow.testersApplied &&
      (failed ? 'release.testSetupFailed' : unsynced),
    !dirty &&
      hasMarkets &&
      !workflow.testMarketsApplied &&
      !syncing &&
      !failed &&
      'release.testVerifyMarkets',
    !isClosedTest && 'release.moveFromInternal',
  ] as const;
  return wanted.filter((key) => key !== false);
}

/** Why the list of testers can't go to Google Play yet, as the key of a text. */
export function testerSyncBlocker({ workflow, draft, emails, setupDone }: Standing) {
  if (workflow.playAppMissing) return 'release.syncWhy.playApp';
  if (!setupDone && !workflow.testersApplied) return 'release.syncWhy.setup';
  if (!emails.length) return 'release.syncWhy.emails';
  return draft.markets.test.length ? undefined : 'release.syncWhy.markets';
}
