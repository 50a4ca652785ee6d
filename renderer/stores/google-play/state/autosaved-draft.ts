import type {
  ListingSave,
  ReleaseDraft,
  ReleaseSaveResult,
  ReleaseWorkflow,
} from '../../../../shared/records/publishing/release-workflow.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { inSaveQueue, isDraftConflict } from '../../../release/draft/release-draft.ts';
import { velmora } from '../../../ui/bridge.ts';
import { friendlyError } from '../../../ui/errors/friendly-error.ts';
import { currentT } from '../../../ui/language/locale.ts';
import { makeStore, patch } from '../../../ui/store.ts';
import { applySavedDraft, carryEdits, isSame } from '../../listing/draft-changes.ts';
import { startAutosave } from './autosave.ts';
import {
  autosaveErrorText,
  ChangedElsewhere,
  draftToSave,
  editableDraft,
  editsOver,
  needsNormalising,
  type Viewer,
  withTesters,
} from './edits.ts';
import { editsOfCopy, readUnsavedCopy, writeUnsavedCopy } from './unsaved-copy.ts';
import { closedWizard, type WizardState } from './wizard-state.ts';

/** For so long after a save, the cloud may still tell of the push before it. */
const pushPendingMs = 90_000;

/**
 * Holds one project's draft and gets every edit of it into the cloud, whether or not a view still shows it.
 * Forms with a button to save them keep their edits in `form-edits.ts`.
 */
export function makeAutosavedDraft(projectId: string) {
  const store = makeStore(closedWizard);
  let viewer: Viewer = {};
  let loadsStarted = 0;
  let loadApplied = 0;
  let pushStartedAt = -pushPendingMs;
  /** Sent without an answer coming back: it may have arrived all the same. */
  let unanswered: ReleaseDraft | undefined;
  let sending = false;

  function change(fields: Partial<WizardState>) {
    patch(store, fields);
    const { workflow, draft, testerText, dirty } = store.get();
    if (!workflow || !draft || viewer.readOnly) return;
    const { revision, draft: base } = workflow;
    writeUnsavedCopy(projectId, dirty ? { base, revision, draft, testerText } : undefined);
  }

  /** Takes a newer workflow. What was edited since `base` lies over its draft. */
  function take(newer: ReleaseWorkflow, base = store.get().workflow?.draft ?? newer.draft) {
    const saved = editableDraft(newer.draft, viewer);
    const { draft, testerText } = store.get();
    const shown = draft ? { draft, testerText } : { draft: saved, testerText: saved.testers.join('\n') };
    const edits = editsOver(saved, editableDraft(base, viewer), shown);
    const dirty = needsNormalising(newer.draft, viewer) || !isSame(withTesters(edits), saved);
    change({ workflow: newer, ...edits, dirty, remote: undefined, heldUpAt: undefined });
  }

  /** What an earlier run of the application couldn't save. */
  function takeUpUnsaved(loaded: ReleaseWorkflow) {
    const copy = viewer.readOnly ? undefined : readUnsavedCopy(projectId);
    if (!copy) return;
    patch(store, editsOfCopy(copy, loaded.draft));
    take(loaded, copy.base);
    if (editedDraft() && loaded.revision !== copy.revision) change({ remote: loaded });
  }

  /** The draft, when something in it differs from the shown workflow's. */
  function editedDraft(): ReleaseDraft | undefined {
    const { workflow, draft, testerText } = store.get();
    const edited = draft && withTesters({ draft, testerText });
    return workflow && !isSame(edited, editableDraft(workflow.draft, viewer)) ? edited : undefined;
  }

  /** As it was loaded, with what the cloud may not tell yet: a push that has just begun, and the last pictures. */
  function completed(loaded: ReleaseWorkflow): ReleaseWorkflow {
    const { listingPush: push, assets = [] } = store.get().workflow ?? {};
    const isPushing =
      push?.pending && push.at === loaded.listingPush?.at && Date.now() - pushStartedAt < pushPendingMs;
    const known = new Set(loaded.assets.map(({ ref }) => ref));
    return {
      ...loaded,
      listingPush: isPushing ? push : loaded.listingPush,
      assets: [...loaded.assets, ...assets.filter(({ ref }) => !known.has(ref))],
    };
  }

  /** Asks the person when somebody else has changed the draft on which something was edited here. */
  function apply(loaded: ReleaseWorkflow) {
    if (!store.get().workflow) takeUpUnsaved(loaded);
    const { workflow: shown, remote } = store.get();
    const edited = editedDraft();
    const newer = completed(loaded);
    if (isSame(loaded.draft, unanswered)) take(newer, unanswered);
    else if (shown && edited && (remote || !isSame(carryEdits(shown.draft, loaded.draft, edited), edited)))
      change({ workflow: { ...newer, draft: shown.draft, revision: shown.revision }, remote: newer });
    else take(newer);
    patch(store, { loadError: '' });
  }

  /** Never fails: the last workflow stays, with the error beside it. */
  async function loadWorkflow(refresh = false): Promise<void> {
    const { credential } = viewer;
    const mine = ++loadsStarted;
    const counts = () => mine > loadApplied && credential === viewer.credential;
    try {
      const loaded = await velmora.releaseWorkflow(projectId, refresh, credential);
      const { workflow, remote } = store.get();
      const newest = (remote ?? workflow)?.revision ?? 0;
      // while a save is on its way, a higher revision may be that very save
      if (!counts() || loaded.revision < newest || (sending && loaded.revision > newest)) return;
      loadApplied = mine;
      apply(loaded);
    } catch (failure) {
      if (counts()) patch(store, { loadError: friendlyError(failure) });
    }
  }

  async function send(draftOnly: boolean): Promise<ReleaseSaveResult> {
    draftToSave(store.get());
    const features = await velmora.releaseFeatures(projectId).catch(() => undefined);
    const [edited, over] = draftToSave(store.get());
    const draft = features ? { ...edited, features } : edited;
    sending = true;
    try {
      const saved = await velmora.saveReleaseDraft(projectId, draft, over.revision, draftOnly);
      unanswered = undefined;
      if (saved.listingPush?.pending) pushStartedAt = Date.now();
      take(applySavedDraft(store.get().workflow ?? over, saved), edited);
      patch(store, { saveFailed: '' });
      return saved;
    } catch (failure) {
      if (!isDraftConflict(failure)) unanswered = draft;
      throw failure;
    } finally {
      sending = false;
    }
  }

  /** A conflict may be none: the newer revision can be our own save, whose answer got lost. */
  async function sendPastConflict(draftOnly: boolean): Promise<ReleaseSaveResult> {
    if (store.get().remote) throw new ChangedElsewhere(currentT(releaseMessages)('release.remoteChanged'));
    try {
      return await send(draftOnly);
    } catch (failure) {
      if (!isDraftConflict(failure)) throw failure;
      await loadWorkflow();
      const { remote, loadError } = store.get();
      if (remote || loadError) throw failure;
      return send(draftOnly);
    }
  }

  /** Saves the draft as it stands when its turn comes. With `draftOnly` Google Play hears nothing of it. */
  const saveDraft = (draftOnly = false) => inSaveQueue(projectId, () => sendPastConflict(draftOnly));

  const flush = startAutosave(store, () =>
    inSaveQueue(projectId, async () => {
      if (!store.get().dirty) return;
      const before = store.get().workflow?.revision;
      await sendPastConflict(true).catch((failure) =>
        patch(store, { saveFailed: autosaveErrorText(failure) }),
      );
      // the cloud judges anew what the draft still lacks
      if (store.get().workflow?.revision !== before) loadWorkflow();
    }),
  );

  /** What another screen or the agent has saved comes in at once; of a field that was edited here too, the person decides. */
  function takeOver({ draft: saved }: ListingSave) {
    const { workflow: shown } = store.get();
    if (!saved || shown?.revision !== saved.base) return;
    const edited = editedDraft() ?? shown.draft;
    const mineOverTheirs = carryEdits(shown.draft, edited, saved.draft);
    const theirsOverMine = carryEdits(shown.draft, saved.draft, edited);
    if (isSame(mineOverTheirs, theirsOverMine)) take(applySavedDraft(shown, saved));
  }
  velmora.onListingSaved((save) => save.projectId === projectId && takeOver(save));

  function settle(base?: ReleaseDraft) {
    const { remote } = store.get();
    if (remote) take(remote, base);
    patch(store, { saveFailed: '', error: '' });
  }

  const editWorkflow = (update: (workflow: ReleaseWorkflow) => ReleaseWorkflow) =>
    store.set((now) => (now.workflow ? { ...now, workflow: update(now.workflow) } : now));

  return {
    store,
    loadWorkflow,
    saveDraft,
    /** Saves now what would be saved in a moment. */
    flush,
    /** For what the cloud has told beside the workflow, such as a new picture. */
    editWorkflow,
    editDraft(update: (draft: ReleaseDraft) => ReleaseDraft) {
      const { draft } = store.get();
      if (draft && !viewer.readOnly) change({ draft: update(draft), dirty: true, notice: '' });
    },
    editTesterText(testerText: string) {
      if (!viewer.readOnly) change({ testerText, dirty: true, notice: '' });
    },
    setViewer(next: Viewer) {
      viewer = next;
      const { workflow, draft, dirty } = store.get();
      if (!workflow || !draft || !next.credential || next.credential === draft.credential) return;
      change({
        draft: { ...draft, credential: next.credential },
        dirty: dirty || needsNormalising(workflow.draft, next),
      });
    },
    /** Takes what was saved elsewhere and drops what is unsaved here. */
    async reloadAfterRemoteChange() {
      settle(editedDraft());
      await loadWorkflow(true);
    },
    /** Takes what was saved elsewhere, except in the fields that were edited here. */
    async keepEditsAfterRemoteChange() {
      await loadWorkflow(); // it may have been changed once more
      settle();
    },
  };
}

export type AutosavedDraft = ReturnType<typeof makeAutosavedDraft>;

const drafts = new Map<string, AutosavedDraft>();

export function autosavedDraftOf(projectId: string): AutosavedDraft {
  const autosaved = drafts.get(projectId) ?? makeAutosavedDraft(projectId);
  drafts.set(projectId, autosaved);
  return autosaved;
}
