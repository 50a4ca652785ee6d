/** The pages of other companies that the publishing screens send people to. */
export const outsideAddresses = {
  githubNewToken: 'https://github.com/settings/personal-access-tokens/new',
  playConsole: 'https://play.google.com/console',
  appStoreConnect: 'https://appstoreconnect.apple.com',
  appleDeveloper: 'https://developer.apple.com/account',
} as const;
