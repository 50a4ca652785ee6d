import { expect, it } from 'vitest';
import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import { makeTranslator } from '../../../../shared/messages/translate.ts';
import { addedText, installInstructions, testerStepStates } from './tester-rules.ts';

const t = makeTranslator(publishMessages, 'en');

it.each([
  ['invited', 'now todo todo'],
  ['waiting', 'done done now'],
  ['installed', 'done done done'],
] as const)('shows how far a tester is who is %s', (state, steps) => {
  expect(testerStepStates(state).map((step) => step.state)).toEqual(steps.split(' '));
});

it('reports as a success only what has happened', () => {
  const nothing = { testers: [], added: [], invited: [], skipped: [], bad: ['omar'], mailed: 0 };
  expect(addedText(nothing, t)).toBe('');
  expect(addedText({ ...nothing, skipped: ['a@example.com'], mailed: 2 }, t)).toBe(
    '1 already invited — waiting for them to accept; Install instructions emailed to 2',
  );
});

it('writes instructions that work without the window', () => {
  const lines = installInstructions('Tide', false, t).split('\n');
  expect(lines.slice(1)).toEqual([
    expect.stringMatching(/^1\. .* https:\S+$/),
    expect.stringMatching(/^2\. /),
    expect.stringMatching(/^3\. .*“Tide”/),
  ]);
  expect(installInstructions('Tide', true, t).split('\n')).toEqual([...lines, t('tfi.invite')]);
});
