/*
 * Carries out a rename in four separate steps: Apple's name, the listing texts, the push to Google
 * Play and the privacy text. Each step reads the current state anew, so it can be repeated or can
 * follow an edit made since the plan. `apple` has to come before `texts`: while no App Store name
 * is recorded, that name is read from the draft's title, which `texts` replaces. `play` comes
 * after `texts`, as that step saves the draft without pushing it.
 */
import type {
  RenameStepName,
  RenameStepResult,
  TextChange,
} from '../../../../shared/bridge/areas/release/rename.ts';
import type { StoredApp } from '../../apps.ts';
import type { Cloud } from '../../cloud.ts';
import { Refusal, type Said } from '../../http/router.ts';
import { changeAppStore } from '../app-store/change-app-store.ts';
import { startPush } from '../play/draft-change.ts';
import { changePlay } from '../play/tasks.ts';
import { draftOf } from '../play/workflow.ts';
import { saveDraft } from '../save-draft.ts';
import { appleNameOf, planRename } from './plan.ts';
import { holderOf, isTextKey, limits, type Names, renamed } from './store-texts.ts';

type Asked = Names & { changes: TextChange[] };
type Step = (cloud: Cloud, stored: StoredApp, asked: Asked) => RenameStepResult;

/** The apps of this cloud are all that its App Store knows. */
export const appsNamed = (cloud: Cloud, name: string): StoredApp[] =>
  cloud.apps.inAppStore().filter((one) => appleNameOf(cloud, one)?.toLowerCase() === name.toLowerCase());

const apple: Step = (cloud, stored, asked) => {
  const { apple, blocked } = planRename(cloud, stored, asked);
  if (blocked) throw new Refusal(409, words.blocked);
  if (apple.state === 'none') return { skipped: true };
  const later = apple.state === 'next';
  // The app itself is left out of the search, so repeating a step that already succeeded isn't
  // refused as a taken name.
  if (!later && appsNamed(cloud, asked.store).some(({ app }) => app.id !== stored.app.id))
    throw new Refusal(409, words.taken(asked.store));
  // When the name can't change yet, the present one is written down. Otherwise `appleNameOf` would
  // fall back to the draft's title and show the new name too early.
  changeAppStore(cloud, stored, (record) =>
    Object.assign(record, { name: later ? apple.name : asked.store }),
  );
  return { later };
};

/** A text that was edited since the plan is never overwritten: nothing, while it still carries an old name. */
function textAfter(now: string, { before, after }: TextChange, names: Names): string | undefined {
  // Take "Tide helps" planned as "Ebb helps". Either of them gives "Ebb helps", so a repeat does
  // no harm. An edit to "Ebb is great" is kept as it is, while "Tide is great" still holds the old
  // name and gives undefined.
  if (now === before || now === after) return after;
  return renamed(now, names) === now ? now : undefined;
}

const texts: Step = (cloud, stored, asked) => {
  const release = cloud.releases.of(stored.app.id);
  // Works on a copy, because `saveDraft` compares the stored draft with the new one and would see
  // no difference if the stored one were edited in place.
  const draft = structuredClone(draftOf(stored.app, release));
  const extras = { ...release.extras };
  const failed: string[] = [];
  const { tooLong } = planRename(cloud, stored, asked);
  for (const change of asked.changes.filter(({ key }) => key !== 'privacy')) {
    const { key } = change;
    // An unknown key has no holder and ends up in `failed`, without stopping the other texts.
    const holder = isTextKey(key) && key !== 'privacy' && holderOf(key, draft, extras);
    const after = holder ? textAfter(holder[key] ?? '', change, asked) : undefined;
    // The new text comes from the request, not from the plan, so its length is checked again here.
    if (holder && after !== undefined && after.length <= limits[key]) holder[key] = after;
    else failed.push(key);
  }
  draft.listing.title = asked.store;
  // `true` saves without a push to Google Play; that is left to the `play` step.
  saveDraft(cloud, stored, draft, true);
  cloud.releases.change(stored.app.id, (kept) => Object.assign(kept, { extras }));
  return { failed, tooLong };
};

const play: Step = (cloud, stored, asked) => {
  if (!planRename(cloud, stored, asked).play) return { skipped: true };
  const error = cloud.settings.listingPushFailure ?? undefined;
  // The push takes no time, so its outcome is settled at once. A failure is recorded with the push
  // before it is thrown, so the request and the record agree.
  changePlay(cloud, stored, (record) => startPush(record, { at: cloud.now(), takesMs: 0, error }));
  if (error) throw new Refusal(502, { zh: error, en: error, id: error });
  return {};
};

const privacy: Step = (cloud, { app }, asked) => {
  const change = asked.changes.find(({ key }) => key === 'privacy');
  const now = cloud.releases.of(app.id).privacyText;
  if (!change || !now) return { skipped: true };
  const privacyText = textAfter(now, change, asked);
  // The text was edited and still carries an old name, so it stays untouched and is reported.
  if (privacyText === undefined) return { failed: ['privacy'] };
  cloud.releases.change(app.id, (release) => Object.assign(release, { privacyText }));
  return {};
};

/** Each may be asked again: an answer can be lost on its way. */
export const renameSteps: Record<RenameStepName, Step> = { apple, texts, play, privacy };

const words = {
  blocked: {
    zh: '商店那边还有事没做完，做完再改名',
    en: 'Something is still under way in a store. Rename after it',
    id: 'Masih ada yang berjalan di toko. Ganti nama setelahnya',
  },
  taken: (name: string): Said => ({
    zh: `「${name}」已经被别的 App 用了，换一个名字`,
    en: `Another app already has the name “${name}”. Pick another`,
    id: `Nama “${name}” sudah dipakai app lain. Pilih nama lain`,
  }),
};
