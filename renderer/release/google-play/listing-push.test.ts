import { expect, test, vi } from 'vitest';
import type { ListingPushState } from '../../../shared/records/publishing/release-workflow.ts';
import { listingPushForTrack } from './listing-push.ts';

vi.mock('../../ui/bridge.ts', () => ({ velmora: { forcedLocale: 'en' } }));

const before = { pending: false, ok: true, stale: true, at: 'earlier' };
const pushed = { ...before, stale: false, at: 'now' };
const pending = { ...before, pending: true };

/** The cloud answers `saved` to the save, then `reads` one by one and the last of them for ever. */
function push(
  track: 'production' | 'closed',
  saved: ListingPushState,
  reads: (ListingPushState | Error)[] = [],
) {
  let time = 0;
  return listingPushForTrack(track, before, async () => ({ listingPush: saved }), {
    now: () => time,
    sleep: async (ms) => (time += ms),
    read: async () => {
      const answer = reads.length > 1 ? reads.shift() : reads[0];
      if (answer instanceof Error) throw answer;
      return answer;
    },
  });
}

test('a release waits for the new push, past a failed read and the result of the earlier one', async () => {
  expect(await push('production', pending, [new Error('offline'), before, pushed])).toBeUndefined();
});

test.for<[string, ListingPushState, ListingPushState[], RegExp, RegExp]>([
  ['nothing new was pushed', before, [], /hasn’t reached/, /hasn’t reached/],
  ['it never ends', pending, [before], /hasn’t reached/, /hasn’t reached/],
  ['the console is busy', { ...before, skipped: 'busy' }, [], /Another submission/, /hasn’t reached/],
  ['it fails', pending, [{ ...pushed, ok: false }], /reason unknown/, /reason unknown/],
])('when %s, production stops and a test gets a warning', async ([, saved, reads, error, warning]) => {
  await expect(push('production', saved, reads)).rejects.toThrow(error);
  expect(await push('closed', saved, reads)).toMatch(warning);
});
