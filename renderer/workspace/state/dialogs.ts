import { makeStore, patch } from '../../common/store.ts';

/** What stands open over the workspace. */
export interface DialogsState {
  login?: boolean;
  memoryEditor?: boolean;
  /** The picture that is shown large. */
  lightbox?: string;
}

export const dialogs = makeStore<DialogsState>({});

export const openLogin = (): void => patch(dialogs, { login: true });
