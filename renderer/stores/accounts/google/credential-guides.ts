import { outsideAddresses } from '../../../ui/links/outside-addresses.ts';

/** How a store's key is made, where a few lines can say it. */
export const credentialGuides = {
  google: {
    title: 'store.googleTitle',
    steps: ['store.googleStep1', 'store.googleStep2', 'store.googleStep3'],
    link: outsideAddresses.playConsole,
    open: 'store.openGoogleConsole',
  },
} as const;
