import { expect, test } from 'vitest';
import { canFinish, codeDigits, isEmail } from './login/sign-in-fields.ts';
import { markUserLogout, noteAuthChange } from './session-expiry.ts';

test('an address has one at sign and a full stop inside its domain', () => {
  const good = ['a@b.c', ' nina.falk+tova@kiln.street.studio ', '你好@例子.中国'];
  const bad = ['', 'nina', 'nina@kiln', '@kiln.st', 'nina@.st', 'nina@kiln.', 'ni na@kiln.st', 'a@b@c.d'];
  expect([...good, ...bad].filter(isEmail)).toEqual(good);
});

test('a pasted code keeps its digits alone, at most eight', () => {
  expect(codeDigits('Code: 12 34-56')).toBe('123456');
  expect(codeDigits('a1b2 3-4 5 6 7 8 9')).toBe('12345678');
});

test('a new password waits for a whole code and eight characters', () => {
  expect([
    canFinish('123456', 'eight ok'),
    canFinish('12345', 'eight ok'),
    canFinish('123456', 'seven 7'),
  ]).toEqual([true, false, false]);
});

test('only a session that ended by itself has expired', () => {
  const user = { id: 'u1', email: 'nina@kiln.st' };
  expect(noteAuthChange({ user: null })).toBe(false);
  noteAuthChange({ user });
  expect(noteAuthChange({ user: null })).toBe(true);
  expect(noteAuthChange({ user: null })).toBe(false);
  noteAuthChange({ user });
  markUserLogout();
  expect(noteAuthChange({ user: null })).toBe(false);
  noteAuthChange({ user });
  expect(noteAuthChange({ user: null })).toBe(true);
});
