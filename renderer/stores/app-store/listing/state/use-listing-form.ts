import { releaseMessages } from '../../../../messages/release/release-messages.ts';
import { type makeFormEdits, useFormEdits } from '../../../../release/draft/form-edits.ts';
import { useT } from '../../../../ui/language/locale.ts';
import { useIosRelease } from '../../ios-release-context.ts';
import type { FormSection } from '../rules/listing-sections.ts';
import { missingOfSection } from '../section-props.ts';
import { usePendingSave } from './pending-saves.ts';
import { useSectionWork } from './use-section-work.ts';

interface Saving<Form> {
  canSave(form: Form): boolean;
  write(changes: Partial<Form>): Promise<unknown>;
  /** Saving also confirms what was assumed, so it is offered without a change, too. */
  confirms?: boolean;
}

/** A section that is a form: what is typed lies over what is saved, until its button or a submission saves it. */
export function useListingForm<Form extends object>(
  name: FormSection,
  edits: ReturnType<typeof makeFormEdits<Form>>,
  saved: Form | undefined,
  { canSave, write, confirms = false }: Saving<Form>,
) {
  const t = useT(releaseMessages);
  const { projectId, appStore, locked, reload } = useIosRelease();
  const { form, changes, dirty, set, forget } = useFormEdits(edits, projectId, saved, locked);
  const work = useSectionWork();
  const store = (writing: () => Promise<unknown>, says?: string) =>
    work.run(async () => {
      await writing();
      if (await reload()) forget();
    }, says);
  const title = t(`iosr.${name}.title`);
  const missing = missingOfSection(t, name, appStore);
  const save =
    form && !locked && (dirty || confirms)
      ? {
          label: t(confirms ? 'iosr.confirmSave' : 'iosr.save'),
          busy: work.busy && !work.says,
          disabled: work.busy || !canSave(form),
          run: () => store(() => write(changes)),
        }
      : undefined;
  usePendingSave(projectId, title, dirty ? save : undefined, name);
  return {
    form,
    changes,
    set,
    /** Saves in another way, such as a fill. */
    store,
    run: work.run,
    disabled: locked || work.busy,
    section: {
      title,
      missing,
      done: missing.length === 0 && !dirty,
      locked,
      busy: work.says,
      error: work.error,
      save,
    },
  };
}
