import { expect, test } from 'vitest';
import type { AssistantMessage, CheckKind } from '../../../../shared/records/chat-message.ts';
import { newMessage } from '../../conversation/new-message.ts';
import { failedLast } from './failed-last.ts';

type Checked = Partial<Record<CheckKind, boolean>>;

const reply = (checked: Checked, status?: 'partial'): AssistantMessage => ({
  ...newMessage('assistant', ''),
  checks: Object.entries(checked).map(([kind, ok]) => ({ kind: kind as CheckKind, ok, repaired: false })),
  acceptance: status && { status, flows: [] },
});

test.each<[string, AssistantMessage[], CheckKind[]]>([
  ['a later turn has not run it', [reply({ acceptance: false }), reply({ tests: true })], ['acceptance']],
  ['it has passed since', [reply({ tests: false, hygiene: false }), reply({ tests: true })], ['hygiene']],
  [
    'it was held back since',
    [reply({ acceptance: false }), reply({ acceptance: true }, 'partial')],
    ['acceptance'],
  ],
  ['it was a remark, which has had its answer', [reply({ review: false })], []],
])('what stays broken when %s', (_name, replies, kinds) => {
  expect(failedLast(replies).map(({ kind }) => kind)).toEqual(kinds);
});
