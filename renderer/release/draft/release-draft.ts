import type { AppStoreExtras } from '../../../shared/records/publishing/app-store-release.ts';
import type { ReleaseDraft } from '../../../shared/records/publishing/release-workflow.ts';
import { cloudTexts } from '../../../shared/text/cloud-texts.ts';
import { velmora } from '../../ui/bridge.ts';
import { errorMessageText } from '../../ui/errors/friendly-error.ts';

const mostTries = 3;

const lastSaves = new Map<string, Promise<unknown>>();

/** A save writes the whole record, so a project's saves run one after another, each on what the last one left. */
export function inSaveQueue<Answer>(projectId: string, save: () => Promise<Answer>): Promise<Answer> {
  const run = (lastSaves.get(projectId) ?? Promise.resolve()).then(save, save);
  lastSaves.set(projectId, run);
  return run;
}

/** Somebody else has saved since the draft was read. */
export const isDraftConflict = (failure: unknown): boolean =>
  cloudTexts.draftConflict.test(errorMessageText(failure));

export const loadReleaseDraft = async (projectId: string): Promise<ReleaseDraft> =>
  (await velmora.releaseWorkflow(projectId)).draft;

type DraftUpdate = (draft: ReleaseDraft) => ReleaseDraft;

/** `update` is called again, on the newer draft, when another device has saved in between. */
export const updateReleaseDraft = (projectId: string, update: DraftUpdate): Promise<ReleaseDraft> =>
  inSaveQueue(projectId, async () => {
    for (let tries = 1; ; tries++) {
      const { draft, revision } = await velmora.releaseWorkflow(projectId);
      const updated = update(draft);
      try {
        return (await velmora.saveReleaseDraft(projectId, updated, revision, true)).draft;
      } catch (failure) {
        if (tries === mostTries || !isDraftConflict(failure)) throw failure;
      }
    }
  });

/** The fields to replace, or how they follow from the newest ones. */
export type ExtrasChange = AppStoreExtras | ((now: AppStoreExtras) => AppStoreExtras);

export const saveAppStoreExtras = (projectId: string, change: ExtrasChange): Promise<AppStoreExtras> =>
  inSaveQueue(projectId, async () => {
    const { extras } = await velmora.appStoreState(projectId);
    const patch = typeof change === 'function' ? change(extras) : change;
    return velmora.appStoreSave(projectId, { ...extras, ...patch });
  });

/** The address of the signed-in account stands in for a blank one. */
export const resolveSupportEmail = async (email: string): Promise<string> =>
  email.trim() || ((await velmora.authState()).user?.email ?? '');

/** Has the cloud write and host a policy, and puts its address into the draft. */
export async function generatePrivacyPolicy(
  projectId: string,
  { listing: { supportEmail, language, title } }: ReleaseDraft,
  fallbackName: string,
  update: (change: DraftUpdate) => unknown,
): Promise<void> {
  const email = await resolveSupportEmail(supportEmail);
  const { privacyUrl } = await velmora.publishReleasePrivacy(
    projectId,
    language,
    email,
    title.trim() || fallbackName,
  );
  await update((draft) => ({
    ...draft,
    listing: { ...draft.listing, privacyUrl, supportEmail: draft.listing.supportEmail.trim() || email },
  }));
}
