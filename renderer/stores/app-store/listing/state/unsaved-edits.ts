import { makeStore, patch, type Store, useStore } from '../../../../common/store.ts';

/** What of `edits` differs from the saved form. */
export function changesOf<Form extends object>(edits: Partial<Form>, saved: Form | undefined): Partial<Form> {
  const changes: Partial<Form> = {};
  for (const name in edits)
    if (JSON.stringify(edits[name]) !== JSON.stringify(saved?.[name])) changes[name] = edits[name];
  return changes;
}

type UnsavedEdits<Form> = Store<Readonly<Record<string, Partial<Form> | undefined>>>;

/**
 * One form's unsaved edits, for each project. They lie over the saved form and outlive their view,
 * so neither a newer read nor a closed panel takes them away.
 */
export const makeUnsavedEdits = <Form>(): UnsavedEdits<Form> => makeStore({});

/** A locked form shows what is saved. */
export function useEdits<Form extends object>(
  store: UnsavedEdits<Form>,
  projectId: string,
  saved: Form | undefined,
  locked = false,
) {
  const kept = useStore(store, (all) => all[projectId]);
  const changes = changesOf<Form>((!locked && kept) || {}, saved);
  return {
    form: saved && { ...saved, ...changes },
    changes,
    dirty: saved !== undefined && Object.keys(changes).length > 0,
    set: (fields: Partial<Form>) => patch(store, { [projectId]: changesOf({ ...kept, ...fields }, saved) }),
    forget: () => patch(store, { [projectId]: undefined }),
  };
}
