/** One step of any way that the publishing screens draw. */
export interface StoreStep<Key extends string = string> {
  key: Key;
  state: 'done' | 'now' | 'todo' | 'fail';
}

/** The first step that isn't done is the current one, unless one has failed. */
export function stepsOf<Key extends string>(
  keys: readonly Key[],
  done: Readonly<Record<Key, boolean>>,
  failed?: Key,
): StoreStep<Key>[] {
  const current = failed ?? keys.find((key) => !done[key]);
  return keys.map((key) => {
    if (key === current) return { key, state: failed ? 'fail' : 'now' };
    return { key, state: done[key] ? 'done' : 'todo' };
  });
}

/** The same by the place of the current step: all before it is done. */
export const stepsAt = <Key extends string>(keys: readonly Key[], current: number): StoreStep<Key>[] =>
  keys.map((key, at) => ({ key, state: at < current ? 'done' : at === current ? 'now' : 'todo' }));

export const firstOpenStep = <Key extends string>(steps: readonly StoreStep<Key>[] | undefined) =>
  steps?.find(({ state }) => state !== 'done');

export const stateOf = <Key extends string>(steps: readonly StoreStep<Key>[] | undefined, wanted: Key) =>
  steps?.find(({ key }) => key === wanted)?.state;
