/** The stores' pages that the publishing screens send people to. */
export const outsideAddresses = {
  playConsole: 'https://play.google.com/console',
  appStoreConnect: 'https://appstoreconnect.apple.com',
  appleDeveloper: 'https://developer.apple.com/account',
} as const;
