import type { SubmitTrack } from '../../../shared/records/publishing/cloud-app.ts';
import type {
  ListingPushState,
  ReleaseSaveResult,
} from '../../../shared/records/publishing/release-workflow.ts';
import { releaseMessages } from '../../messages/release/release-messages.ts';
import { velmora } from '../../ui/bridge.ts';
import { friendlyError, UserError } from '../../ui/errors/friendly-error.ts';
import { friendlyReleaseError } from '../../ui/errors/release-errors.ts';
import { currentT } from '../../ui/language/locale.ts';
import { inSaveQueue } from '../draft/release-draft.ts';

/** The changed listing hasn't reached Google Play. */
class ListingPushError extends UserError {}

type Push = ListingPushState | undefined;
type Save = () => Promise<Pick<ReleaseSaveResult, 'listingPush'>>;

export interface PushWait {
  read(): Promise<Push>;
  now?: () => number;
  sleep?: (ms: number) => Promise<unknown>;
}

const everyMs = 2500;
const timeoutMs = 90_000;

/** A release to everybody stops; a test goes out with a warning. */
const listingFirstTexts = {
  failed: 'release.listingFirstFailed',
  stuck: 'release.listingFirstStuck',
  busy: 'release.listingFirstBusy',
} as const;
const listingWarnTexts = {
  failed: 'release.listingWarnFailed',
  stuck: 'release.listingWarnStuck',
  busy: 'release.listingWarnStuck',
} as const;
type Texts = typeof listingFirstTexts | typeof listingWarnTexts;

function listingPushProblem(before: ListingPushState, after: Push): keyof Texts | undefined {
  if (!after || after.pending) return 'stuck';
  if (after.skipped) return after.skipped === 'busy' ? 'busy' : 'stuck';
  if (!after.ok) return 'failed';
  return after.at === before.at && after.stale ? 'stuck' : undefined;
}

async function waitForListingPush(before: ListingPushState, current: Push, wait: PushWait): Promise<Push> {
  const { read, now = Date.now, sleep = (ms) => new Promise((over) => setTimeout(over, ms)) } = wait;
  const deadline = now() + timeoutMs;
  while (current?.pending && now() < deadline) {
    await sleep(everyMs);
    const answer = await read().catch(() => undefined);
    if (answer && !answer.pending && answer.at !== before.at) return answer;
  }
  return current;
}

/** Saving a draft starts the push. Answers whether one was needed. */
async function ensureListingPushed(
  before: Push,
  save: Save,
  wait: PushWait,
  texts: Texts = listingFirstTexts,
): Promise<boolean> {
  if (!before?.stale) return false;
  const after = await waitForListingPush(before, (await save()).listingPush, wait);
  const problem = listingPushProblem(before, after);
  if (!problem) return true;
  const t = currentT(releaseMessages);
  throw new ListingPushError(
    t(texts[problem], { error: friendlyReleaseError(after?.error ?? '', t, t('release.sync.unknown')) }),
  );
}

/** Before production a problem is thrown; before a test it is the answer. */
export async function listingPushForTrack(
  track: SubmitTrack,
  before: Push,
  save: Save,
  wait: PushWait,
): Promise<string | undefined> {
  const isTest = track !== 'production';
  try {
    await ensureListingPushed(before, save, wait, isTest ? listingWarnTexts : listingFirstTexts);
    return undefined;
  } catch (failure) {
    if (!isTest) throw failure;
    if (failure instanceof ListingPushError) return failure.message;
    return currentT(releaseMessages)(listingWarnTexts.failed, { error: friendlyError(failure) });
  }
}

const inCloud = (projectId: string): PushWait => ({
  read: async () => (await velmora.releaseWorkflow(projectId)).listingPush,
});

/** For a screen that holds the draft and saves it itself. */
export async function awaitListingPush(
  projectId: string,
  listingPush: Push,
  save: Save,
  setBusy: (busy: boolean) => void,
  track: SubmitTrack,
): Promise<string | undefined> {
  if (!listingPush?.stale) return undefined;
  setBusy(true);
  return listingPushForTrack(track, listingPush, save, inCloud(projectId)).finally(() => setBusy(false));
}

/** Reads the draft anew: a remembered one may be old, and lacks the reviewer's password. */
export async function pushListingBeforeSubmit(projectId: string): Promise<boolean> {
  const read = () => velmora.releaseWorkflow(projectId);
  const save = () =>
    inSaveQueue(projectId, async () => {
      const { draft, revision } = await read();
      return velmora.saveReleaseDraft(projectId, draft, revision);
    });
  const { listingPush } = await inSaveQueue(projectId, read);
  return ensureListingPushed(listingPush, save, inCloud(projectId));
}
