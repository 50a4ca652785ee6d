import { expect, test } from 'vitest';
import { type Box, hintPlacement } from '../hints/hint-placement.ts';
import { nextFocus } from '../modal/focus-trap.ts';
import { boundSize, parseModalSize } from '../modal/modal-size.ts';
import { tooltipPlacement, tooltipText } from '../tooltip/tooltip-text.ts';
import { popoverPlacement } from './popover-placement.ts';
import { rovingIndex } from './roving.ts';
import { selectKeyIndex, selectMenuPlacement, typeAheadIndex } from './select-keys.ts';

const rect = (left: number, top: number, width: number, height: number) => ({
  left,
  top,
  width,
  right: left + width,
  bottom: top + height,
});

test('a select opens where there is room', () => {
  const place = (top: number, below: number) => selectMenuPlacement(rect(10, top, 200, 32), top + 32 + below);
  expect(place(400, 100)).toEqual({ left: 10, width: 200, maxHeight: 320, bottom: 136 });
  expect(place(100, 150)).toEqual({ left: 10, width: 200, maxHeight: 138, top: 136 });
  expect(place(72, 52)).toMatchObject({ maxHeight: 120, bottom: 88 });
});

test('keys and letters move through a select', () => {
  const keys = [
    ['ArrowUp', -1],
    ['ArrowDown', 2],
    ['End', 0],
    ['Home', 2],
    ['x', 1],
  ] as const;
  expect(keys.map(([key, index]) => selectKeyIndex(key, index, 3))).toEqual([0, 2, 2, 0, 1]);
  expect(selectKeyIndex('End', 0, 0)).toBe(-1);
  const fruit = ['Apple', ' banana', 'Avocado'];
  const typed = [
    ['a', 0],
    ['a', 2],
    ['B', 0],
    ['z', 0],
    ['a', -1],
  ] as const;
  expect(typed.map(([letter, index]) => typeAheadIndex(letter, fruit, index))).toEqual([2, 0, 1, 0, 0]);
});

test('a drop-down stands away from the nearer edge and inside the window', () => {
  const window = { width: 1440, height: 900 };
  expect(popoverPlacement(rect(1400, 10, 30, 28), 220, window)).toEqual({ width: 220, top: 44, right: 12 });
  expect(popoverPlacement(rect(20, 800, 200, 40), 'anchor', window)).toEqual({
    width: 200,
    bottom: 106,
    left: 20,
  });
  expect(popoverPlacement(rect(10, 10, 30, 28), 320, { width: 300, height: 600 })).toMatchObject({
    width: 276,
    left: 12,
  });
});

test('a tooltip stays in the window and says nothing twice', () => {
  const window = { width: 1000, height: 600 };
  const tip = { width: 100, height: 24 };
  expect(tooltipPlacement(rect(980, 100, 20, 20), tip, window)).toEqual({ left: 892, top: 126 });
  expect(tooltipPlacement(rect(0, 570, 20, 20), tip, window)).toEqual({ left: 8, top: 540 });
  expect(tooltipText('AI tools', null, 'AI tools ▾')).toBe('');
  expect(tooltipText('Store listing', null, '1\nStore listing')).toBe('');
  expect(tooltipText('', 'why', 'Send')).toBe('why');
  expect(tooltipText('more', 'why', 'Send')).toBe('more');
  expect(tooltipText('Where it comes from', null, '', 'Folder shop')).toBe(
    'Folder shop\nWhere it comes from',
  );
  expect(tooltipText('Folder shop', null, '', 'Folder shop')).toBe('Folder shop');
});

test('a hint stands on free ground, then on what is read, and never on a control or the product', () => {
  const status = rect(260, 600, 400, 20);
  const rows = rect(0, 60, 240, 800);
  const [preview, reply, button] = [
    rect(680, 80, 760, 800),
    rect(260, 480, 400, 110),
    rect(260, 560, 90, 30),
  ];
  const place = (kept: Box[], read: Box[]) =>
    hintPlacement(
      status,
      { width: 216, height: 80 },
      {
        window: { width: 1440, height: 900 },
        column: rect(240, 0, 440, 900),
        kept,
        read,
      },
    )?.side;
  expect(place([], [reply])).toBe('right');
  expect(place([rows, preview], [])).toBe('above');
  expect(place([rows, preview], [reply])).toBe('below');
  const composer = rect(250, 640, 420, 60);
  expect(place([rows, preview, composer], [reply])).toBe('above');
  expect(place([rows, preview, composer, button], [])).toBeUndefined();

  // The pinned question holds the place beside the preview's head.
  const [chat, pinned] = [rect(240, 0, 440, 900), rect(240, 48, 440, 36)];
  const ground = { window: { width: 1440, height: 900 }, column: preview, kept: [preview, pinned], read: [] };
  const beside = hintPlacement(preview, { width: 216, height: 80 }, ground);
  expect(beside).toMatchObject({ side: 'left', left: chat.right - 12 - 216 });
  expect(beside?.top).toBeGreaterThan(pinned.bottom);
});

test('arrow keys go around a group; Tab goes around a dialog', () => {
  expect([rovingIndex('ArrowRight', 2, 3), rovingIndex('ArrowUp', 0, 3), rovingIndex('Home', 0, 1)]).toEqual([
    0,
    2,
    undefined,
  ]);
  const members = ['a', 'b', 'c'];
  const next = (focused: string | undefined, back = false) => nextFocus(members, focused, back);
  expect([
    next('c'),
    next('a'),
    next(undefined),
    next('a', true),
    next('b', true),
    next(undefined, true),
  ]).toEqual(['a', undefined, 'a', 'c', undefined, 'c']);
});

test('a dialog keeps a usable size', () => {
  const window = { w: 1200, h: 900 };
  expect(boundSize({ w: 300, h: 2000 }, window)).toEqual({ w: 420, h: 868 });
  expect(boundSize({ w: 406, h: 400.4 }, { w: 400, h: 900 })).toEqual({ w: 368, h: 400 });
  expect(['{"w":1,"h":2}', '3', 'null', '{"w":"1","h":2}', '{', null].map(parseModalSize)).toEqual([
    { w: 1, h: 2 },
    undefined,
    undefined,
    undefined,
    undefined,
    undefined,
  ]);
});
