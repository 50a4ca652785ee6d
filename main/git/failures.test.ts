import { expect, test } from 'vitest';
import { appText } from '../settings/language.ts';
import { explained } from './failures.ts';

const swapped = "rename '/shop/.git/velmora-swap/0.new' -> '/shop/page.tsx'";

// Several signs fit some of these, so their order counts.
test.each([
  ['err.fileClosed', `EACCES: permission denied, ${swapped}`, '/shop/page.tsx'],
  ['err.fileInUse', `EBUSY: resource busy or locked, ${swapped}`, '/shop/page.tsx'],
  [
    'err.fileClosed',
    "failed open - '/shop/it's.txt' is locked: Permission denied; class=Os",
    "/shop/it's.txt",
  ],
  [
    'err.fileClosed',
    "failed to create directory '/shop/.git/ab': Permission denied; class=Os",
    '/shop/.git/ab',
  ],
  ['err.versionsLocked', "EBUSY: resource busy or locked, open '/shop/.git/index.lock'", ''],
  ['err.diskFull', "could not open '/shop/page.tsx': No space left on device; class=Os", ''],
] as const)('the person hears %s for "%s"', async (key, message, path) => {
  const error = await explained('err.notSaved', '/shop', new Error(message));
  expect(error.message).toContain(appText(key, { path }));
});
