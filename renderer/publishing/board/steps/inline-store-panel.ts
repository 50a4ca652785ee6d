import { lazy } from 'react';

export const InlineStorePanel = lazy(async () => ({
  default: (await import('../../../stores/panel/inline-store-panel.tsx')).InlineStorePanel,
}));
