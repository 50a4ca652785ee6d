import { fieldOf } from '../../../shared/as-object.ts';
import { readStored } from '../../ui/hooks/stored.ts';
import { makeStore, patch, useStore } from '../../ui/store.ts';
import { readUnsavedWords, writeUnsavedWords } from './unsaved-words.ts';

/** The forms of the App Store's listing, which only its own view can save. */
const listingForms = ['listing', 'info', 'whatsNew'] as const;
type LastingForm = (typeof listingForms)[number] | 'reviewLogin' | 'testers' | 'productionAccess';

const keyOf = (form: LastingForm, projectId: string) => `tova.unsavedTexts.${form}.${projectId}`;

/** Typed words wait in the App Store's listing, whether or not it is open. */
export const hasUnsavedListing = (projectId: string): boolean =>
  listingForms.some((form) => readStored(keyOf(form, projectId)) !== null);

/** What of `edits` differs from the saved form. */
export function changesOf<Form extends object>(edits: Partial<Form>, saved: Form | undefined): Partial<Form> {
  const changes: Partial<Form> = {};
  for (const name in edits)
    if (JSON.stringify(edits[name]) !== JSON.stringify(saved?.[name])) changes[name] = edits[name];
  return changes;
}

type TextField<Form> = { [Name in keyof Form]-?: string extends Form[Name] ? Name : never }[keyof Form] &
  string;

/** The fields whose typed words are still there at the next start. Never a password. */
interface Lasting<Form> {
  name: LastingForm;
  texts: readonly TextField<Form>[];
}

/**
 * One form's unsaved edits, for each project. They lie over the saved form and outlive their view,
 * so neither a newer read nor a closed panel takes them away. They wait for the form's own button,
 * unlike Google Play's draft, which saves itself and so has to settle what was saved elsewhere.
 */
export function makeFormEdits<Form extends object>(lasting?: Lasting<Form>) {
  const store = makeStore<Readonly<Record<string, Partial<Form> | undefined>>>({});
  const textsIn = (source: unknown): Partial<Form> => {
    const texts = {};
    for (const name of lasting?.texts ?? []) {
      const text = fieldOf(source, name);
      if (typeof text === 'string') Object.assign(texts, { [name]: text });
    }
    return texts;
  };
  return {
    useKept(projectId: string): Partial<Form> {
      const kept = useStore(store, (all) => all[projectId]);
      return kept ?? textsIn(lasting && readUnsavedWords(keyOf(lasting.name, projectId)));
    },
    keep(projectId: string, edits: Partial<Form>): void {
      patch(store, { [projectId]: edits });
      if (!lasting) return;
      const texts = textsIn(edits);
      const hasTexts = Object.keys(texts).length > 0;
      writeUnsavedWords(keyOf(lasting.name, projectId), hasTexts ? texts : undefined);
    },
  };
}

/** A locked form shows what is saved. */
export function useFormEdits<Form extends object>(
  { useKept, keep }: ReturnType<typeof makeFormEdits<Form>>,
  projectId: string,
  saved: Form | undefined,
  locked = false,
) {
  const kept = useKept(projectId);
  const changes = changesOf<Form>(locked ? {} : kept, saved);
  return {
    form: saved && { ...saved, ...changes },
    changes,
    dirty: saved !== undefined && Object.keys(changes).length > 0,
    set: (fields: Partial<Form>) => keep(projectId, changesOf({ ...kept, ...fields }, saved)),
    forget: () => keep(projectId, {}),
  };
}
