import { fieldOf } from '../../../../shared/as-object.ts';
import { storedKeys, writeStored } from '../../../common/hooks/stored.ts';
import { makeStore, patch, useStore } from '../../../common/store.ts';
import { readCached, writeCached } from '../../../publishing/caches/cached.ts';

const keyBeginning = 'tova.unsavedTexts.';

/** Typed words wait in a form of the project, whether or not it is open. */
export const hasUnsavedTexts = (projectId: string): boolean =>
  storedKeys().some((key) => key.startsWith(keyBeginning) && key.endsWith(`.${projectId}`));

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
  name: string;
  texts: readonly TextField<Form>[];
}

/** Typed words don't go stale. */
const storedForm = { field: 'v', longest: Infinity, validMs: Infinity };

/**
 * One form's unsaved edits, for each project. They lie over the saved form and outlive their view,
 * so neither a newer read nor a closed panel takes them away.
 */
export function makeUnsavedEdits<Form extends object>(lasting?: Lasting<Form>) {
  const store = makeStore<Readonly<Record<string, Partial<Form> | undefined>>>({});
  const keyOf = (projectId: string) => `${keyBeginning}${lasting?.name}.${projectId}`;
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
      return kept ?? textsIn(lasting && readCached(keyOf(projectId), storedForm));
    },
    keep(projectId: string, edits: Partial<Form>): void {
      const texts = textsIn(edits);
      if (Object.keys(texts).length > 0) writeCached(keyOf(projectId), texts, storedForm);
      else if (lasting) writeStored(keyOf(projectId), null);
      patch(store, { [projectId]: edits });
    },
  };
}

/** A locked form shows what is saved. */
export function useEdits<Form extends object>(
  { useKept, keep }: ReturnType<typeof makeUnsavedEdits<Form>>,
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
