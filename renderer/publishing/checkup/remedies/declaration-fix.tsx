import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import type {
  DeclarationDraft,
  DeclarationKind,
} from '../../../../shared/records/publishing/publish-board.ts';
import { fixRequestOf } from '../../../release/board/board-acts.ts';
import { loadReleaseDraft } from '../../../release/draft/release-draft.ts';
import { velmora } from '../../../ui/bridge.ts';
import { LinkButton } from '../../../ui/controls/button.tsx';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { useLoaded } from '../../../ui/hooks/use-loaded.ts';
import { makeJobs } from '../../../ui/jobs.ts';
import { useT } from '../../../ui/language/locale.ts';
import { Failure } from '../../../ui/notices/failure.tsx';
import { makeStore, patch, useStore } from '../../../ui/store.ts';
import type { Remedy, RemedyProps } from '../remedy.ts';
import { DeclarationEditor } from './declaration-editor.tsx';
import { declarationText, textFamilyOf, withDeclaration } from './declarations.ts';
import { AtWork, useHowTo } from './how-to.tsx';
import { saveToRelease } from './save-to-release.ts';

// Both by project and kind, and both outlive their row: folding the list loses nothing.
const declarationJobs = makeJobs();
const unsavedDeclarations = makeStore<Readonly<Record<string, DeclarationDraft | undefined>>>({});

function useDeclaration(projectId: string, kind: DeclarationKind) {
  const key = `${projectId}:${kind}`;
  const job = declarationJobs.useJob(key);
  const unsaved = useStore(unsavedDeclarations, (all) => all[key]);
  const hold = (draft: DeclarationDraft | undefined) => patch(unsavedDeclarations, { [key]: draft });
  const stored = useLoaded(key, async () => declarationText(await loadReleaseDraft(projectId), kind));
  const save = useAction(async (text: string) => {
    declarationJobs.forget(key);
    await saveToRelease(projectId, (draft) => withDeclaration(draft, kind, text));
    // until the stored text has been read, the held one stays in sight
    if (stored.state !== 'loaded') return stored.reload();
    stored.replace(text);
    hold(undefined);
  });
  const text = unsaved ? (unsaved.notCore ? undefined : unsaved.text) : stored.value || undefined;
  return {
    text,
    notCore: unsaved?.notCore === true,
    saved: Boolean(stored.value) && text?.trim() === stored.value,
    drafting: job?.state === 'running',
    saving: save.busy,
    error: job?.state === 'failed' ? job.error : save.error,
    edit: (edited: string) => hold({ text: edited, notCore: false }),
    save: save.run,
    write() {
      save.clearError();
      void declarationJobs.run(key, async () => hold(await velmora.publishMediaDraft(projectId, kind)));
    },
  };
}

/** Has the model tell Google Play why the app needs a permission. */
export function useDeclarationFix({ item, projectId, disabled, onFix }: RemedyProps): Remedy {
  const t = useT(publishMessages);
  const { kind = 'media', keys = [] } = item.fix ?? {};
  const howTo = useHowTo(item);
  const { text, notCore, saved, drafting, saving, error, edit, save, write } = useDeclaration(
    projectId,
    kind,
  );
  const doWithout =
    kind === 'media' ? t('pubb.media.pickerHow') : t('pubb.perm.removeHow', { perms: keys.join(', ') });
  return {
    actions: drafting ? (
      <AtWork>{t('pubb.media.drafting')}</AtWork>
    ) : (
      <>
        {howTo.link}
        <LinkButton disabled={disabled || saving} onClick={write}>
          {t(text === undefined ? 'pubb.media.draft' : 'pubb.media.redo')}
        </LinkButton>
      </>
    ),
    panel: (
      <>
        {howTo.text}
        {kind === 'backgroundLocation' && <small>{t('pubb.perm.backgroundLocation.video')}</small>}
        {notCore && (
          <small>
            {t(`${textFamilyOf(kind)}.notCore`)}{' '}
            <LinkButton disabled={disabled} onClick={() => onFix(fixRequestOf(item, doWithout))}>
              {t(kind === 'media' ? 'pubb.media.toPicker' : 'pubb.perm.remove')}
            </LinkButton>
          </small>
        )}
        {text !== undefined && (
          <DeclarationEditor
            kind={kind}
            text={text}
            saved={saved}
            saving={saving}
            disabled={drafting || saving}
            onEdit={edit}
            onSave={save}
          />
        )}
        <Failure error={error} />
      </>
    ),
  };
}
