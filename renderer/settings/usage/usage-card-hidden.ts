import { makeStore, useStore } from '../../ui/store.ts';

/** Never stored: the card is back after a restart. */
const hidden = makeStore(false);

export const setUsageCardHidden = (isHidden: boolean): void => hidden.set(isHidden);
export const useUsageCardHidden = (): boolean => useStore(hidden);
