import { describe, expect, test } from 'vitest';
import { pngFacts } from '../../../shared/png-facts.ts';
import type { CheckAction, CheckItem } from '../../../shared/records/publishing/publish-board.ts';
import { iconIssues } from './icon/icon-issues.ts';
import { cornerColor } from './icon/make-icon-images.ts';
import {
  confirmMarkers,
  confirmQuestion,
  confirmSuggestion,
  fillMarker,
} from './open-points/confirm-markers.ts';
import { paymentsReviewNote, withPaymentsNote } from './remedies/payments-note.ts';
import { usesOneClickFix } from './remedy.ts';
import { shownItems } from './shown-items.ts';

const item = (
  id: string,
  target: CheckItem['target'],
  status: CheckItem['status'],
  severity: CheckItem['severity'] = 'warn',
): CheckItem => ({ id, target, status, severity, title: id, detail: '' });

describe('the list', () => {
  const items = [
    item('common.secrets', 'android', 'fail'),
    item('tova.defaultIcon', 'android', 'fail'),
    item('android.targetSdk', 'android', 'skip'),
    item('common.secrets', 'ios', 'fail'),
    item('tova.defaultIcon', 'ios', 'fail'),
    item('ios.bundleId', 'ios', 'fail', 'block'),
    item('web.build', 'web', 'pass'),
  ];

  test('of a platform has what blocks first, what is common once, and counts nothing skipped as passed', () => {
    const shownOn = (platform: 'ios' | 'android') => {
      const { failures, passed, skipped } = shownItems(items, platform);
      return [failures.map(({ id }) => id).join(' '), passed, skipped];
    };
    expect(shownOn('ios')).toEqual(['ios.bundleId common.secrets tova.defaultIcon', 1, 0]);
    expect(shownOn('android')).toEqual(['common.secrets tova.defaultIcon', 1, 1]);
  });

  test.each<[CheckAction, CheckItem['status'], boolean, boolean]>([
    ['tabletOff', 'fail', true, true],
    ['tabletOff', 'fail', false, false],
    ['tabletOff', 'pass', true, false],
    ['reviewNote', 'fail', false, true],
  ])('%s on %s, made here: %s, takes one click: %s', (action, status, tova, expected) => {
    const fix = { files: [], howTo: '', aiFixable: true, action };
    expect(usesOneClickFix({ ...item('x', 'ios', status), fix }, tova)).toBe(expected);
  });
});

describe('open points', () => {
  test.each([
    ['[TO CONFIRM: Contact | Suggest: a | b]', 'Contact', 'a | b'],
    ['【请确认：保存多久】', '保存多久', ''],
    ['【请确认:多久|建议：一年】', '多久', '一年'],
    ['[KONFIRMASI Lama | saran 1 tahun]', 'Lama', '1 tahun'],
    ['[TO CONFIRM: Kept | Suggestions only]', 'Kept', 'Suggestions only'],
    ['[TO CONFIRM]', '[TO CONFIRM]', ''],
    ['[TO CONFIRM: cut o', 'cut o', ''],
  ])('%s', (marker, question, suggestion) => {
    expect(confirmMarkers(`Before [1] ${marker}\nAfter [2]`)).toEqual([marker]);
    expect([confirmQuestion(marker), confirmSuggestion(marker)]).toEqual([question, suggestion]);
  });

  test('an answer takes every place of its question, as it was typed', () => {
    const text = '[TO CONFIRM: a] [TO CONFIRM: b] [TO CONFIRM: a]';
    expect(fillMarker(text, '[TO CONFIRM: a]', '$&')).toBe('$& [TO CONFIRM: b] $&');
  });
});

test('the payments note names each provider once, and is added once and only whole', () => {
  const note = paymentsReviewNote(['stripe', '@stripe/stripe-react-native', 'other-pay']);
  expect(note).toContain('paid through Stripe, other-pay rather');
  expect(withPaymentsNote(' ', note)).toBe(note);
  expect(withPaymentsNote('Sign in.\n', note)).toBe(`Sign in.\n\n${note}`);
  expect(withPaymentsNote(`${note} More.`, note)).toBe(`${note} More.`);
  expect(withPaymentsNote('x'.repeat(2900), note)).toBeNull();
});

describe('an icon', () => {
  test('takes its ground from its opaque corners', () => {
    const clear = [9, 9, 9, 249];
    expect(cornerColor([clear, clear])).toBe('#ffffff');
    expect(cornerColor([[0, 10, 255, 255], clear, [1, 20, 255, 250]])).toBe('#010fff');
  });

  test.each([
    [2048, 2048, 2, []],
    [1024, 1024, 6, ['alpha']],
    [1024, 1000, 2, ['size']],
    [512, 512, 4, ['size', 'alpha']],
  ])('of %i×%i with colour type %i has %j', (width, height, colorType, issues) => {
    // bytes that crossed the bridge may lie anywhere in their buffer
    const bytes = new Uint8Array(30).subarray(4);
    const head = new DataView(bytes.buffer, 4);
    bytes.set([137, 80, 78, 71, 13, 10, 26, 10]);
    head.setUint32(16, width);
    head.setUint32(20, height);
    head.setUint8(25, colorType);
    const facts = pngFacts(bytes);
    expect(facts && iconIssues(facts, false)).toEqual(issues);
  });
});
