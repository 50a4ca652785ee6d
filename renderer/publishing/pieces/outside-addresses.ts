/** The stores' pages that the publishing screens send people to. */
export const outsideAddresses = {
  playConsole: 'https://play.google.com/console',
  appSigningHelpLink: 'https://support.google.com/googleplay/android-developer/answer/9842756',
  appStoreConnect: 'https://appstoreconnect.apple.com',
  appleDeveloper: 'https://developer.apple.com/account',
} as const;
