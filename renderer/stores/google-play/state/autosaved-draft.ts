import type {
  ListingSave,
  ReleaseDraft,
  ReleaseSaveResult,
  ReleaseWorkflow,
} from '../../../../shared/records/publishing/release-workflow.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { inSaveQueue, isDraftConflict } from '../../../release/draft/release-draft.ts';
import { velmora } from '../../../ui/bridge.ts';
import { friendlyError, UserError } from '../../../ui/errors/friendly-error.ts';
import { currentT } from '../../../ui/language/locale.ts';
import { makeStore, patch } from '../../../ui/store.ts';
import { applySavedDraft, carryEdits, isSame } from '../../listing/draft-changes.ts';
import {
  applyWorkflow,
  editableDraft,
  editsOver,
  needsNormalising,
  type Viewer,
  withTesters,
} from './apply-workflow.ts';
import { startAutosave } from './autosave.ts';
import { autosaveErrorText, draftToSave } from './draft-to-save.ts';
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
  let unanswered: ReleaseDraft | undefined;
  let sending = false;

  function change(fields: Partial<WizardState>) {
    patch(store, fields);
    const { workflow, draft, testerText, dirty } = store.get();
    if (!workflow || !draft || viewer.readOnly) return;
    const { revision, draft: base } = workflow;
    writeUnsavedCopy(projectId, dirty ? { base, revision, draft, testerText } : undefined);
  }

  /** What an earlier run of the application couldn't save. */
  function takeUpUnsaved(loaded: ReleaseWorkflow) {
    const copy = viewer.readOnly ? undefined : readUnsavedCopy(projectId);
    if (!copy) return;
    const { draft, testerText } = editsOver(loaded.draft, copy.base, editsOfCopy(copy, loaded.draft));
    if (isSame(draft, loaded.draft)) return;
    const remote = loaded.revision === copy.revision ? undefined : loaded;
    change({ workflow: loaded, draft: editableDraft(draft, viewer), testerText, dirty: true, remote });
  }

  function apply(loaded: ReleaseWorkflow) {
    if (!store.get().workflow) takeUpUnsaved(loaded);
    const now = store.get();
    const push = now.workflow?.listingPush;
    const stillPushing =
      push?.pending && push.at === loaded.listingPush?.at && Date.now() - pushStartedAt < pushPendingMs;
    const applied = applyWorkflow(
      now,
      stillPushing ? { ...loaded, listingPush: push } : loaded,
      viewer,
      unanswered,
    );
    // a question that is open stays open until the person has answered it
    change({ ...applied, ...(now.remote && now.dirty && { remote: loaded }), loadError: '' });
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
      const { workflow = over, draft: latest = edited, testerText } = store.get();
      const since = { draft: latest, testerText };
      change({
        workflow: applySavedDraft(workflow, saved),
        ...editsOver(editableDraft(saved.draft, viewer), edited, since),
        dirty: !isSame(withTesters(since), edited),
        remote: undefined,
        saveFailed: '',
      });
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
    if (store.get().remote) throw new UserError(currentT(releaseMessages)('release.remoteChanged'));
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
    const { workflow, draft, testerText } = store.get();
    if (!saved || !workflow || !draft || workflow.revision !== saved.base) return;
    const [newer, base] = [editableDraft(saved.draft, viewer), editableDraft(workflow.draft, viewer)];
    const edited = withTesters({ draft, testerText });
    if (!isSame(carryEdits(base, edited, newer), carryEdits(base, newer, edited))) return;
    change({
      workflow: applySavedDraft(workflow, saved),
      ...editsOver(newer, base, { draft, testerText }),
    });
  }
  velmora.onListingSaved((save) => save.projectId === projectId && takeOver(save));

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
      const { remote } = store.get();
      if (remote) change({ ...applyWorkflow(closedWizard, remote, viewer), saveFailed: '', error: '' });
      await loadWorkflow(true);
    },
    /** Takes what was saved elsewhere, except in the fields that were edited here. */
    keepEditsAfterRemoteChange() {
      const { remote, workflow, draft, testerText } = store.get();
      if (!remote || !workflow || !draft) return;
      const [newer, base] = [editableDraft(remote.draft, viewer), editableDraft(workflow.draft, viewer)];
      change({
        workflow: { ...remote, assets: workflow.assets },
        ...editsOver(newer, base, { draft, testerText }),
        remote: undefined,
        saveFailed: '',
        error: '',
      });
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
