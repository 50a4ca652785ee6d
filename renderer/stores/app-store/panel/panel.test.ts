import { expect, test } from 'vitest';
import { makeTranslator } from '../../../../shared/messages/translate.ts';
import { firstOpenStep } from '../../../../shared/release/steps.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { releaseSteps } from '../rules/steps.ts';
import { holderMessage, submitErrorText } from './submit-error.ts';

const t = makeTranslator(releaseMessages, 'en');

test.each([
  ['draft', 'now todo todo todo', 'listing'],
  ['preparing', 'done now todo todo', 'submit'],
  ['failed', 'done fail todo todo', 'submit'],
  ['in_review', 'done done now todo', 'review'],
  ['rejected', 'done done fail todo', 'review'],
  ['approved', 'done done done now', 'live'],
  ['released', 'done done done done', undefined],
] as const)('the steps of a release that is %s', (stage, states, current) => {
  const steps = releaseSteps(stage);
  expect([steps.map(({ state }) => state).join(' '), firstOpenStep(steps)?.key]).toEqual([states, current]);
});

test.each([
  ['Missing required pricing', false, [t('iosr.err.ascPriceAuto')]],
  [
    'missing required pricing 自动设价没成(已经有收费价格)',
    false,
    [t('iosr.err.ascSetup'), `· ${t('iosr.err.ascPaid')}`],
  ],
  [
    'missing required pricing; regulated medical device',
    true,
    [t('iosr.err.ascPriceAuto'), t('iosr.err.ascSetupShared'), `· ${t('iosr.err.ascMedical')}`],
  ],
  ['appStoreVersions must be included', false, [t('iosr.err.noVersion')]],
])('Apple’s “%s” becomes what to do', (error, shared, lines) => {
  expect(submitErrorText(error, t, shared)).toBe(lines.join('\n'));
});

test('the holder of a hosted account is told the page of each setting', () => {
  expect(holderMessage(['paid', 'medical'], '7', t)).toMatch(
    /apps\/7\/distribution\/pricing\n.*apps\/7\/distribution\/info/,
  );
  expect(holderMessage(['paid'], undefined, t)).toMatch(/apple\.com\/apps$/m);
});
