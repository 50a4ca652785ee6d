/** The stores' pages that the publishing screens send people to. */
export const outsideAddresses = {
  playConsole: 'https://play.google.com/console',
  playContentPolicy: 'https://play.google.com/about/developer-content-policy/',
  playExportCompliance: 'https://support.google.com/googleplay/android-developer/answer/113770',
  appSigningHelpLink: 'https://support.google.com/googleplay/android-developer/answer/9842756',
  testingRequirements: 'https://support.google.com/googleplay/android-developer/answer/14151465',
  appStoreConnect: 'https://appstoreconnect.apple.com',
  appleDeveloper: 'https://developer.apple.com/account',
  appleAddKey: 'https://developer.apple.com/account/resources/authkeys/add',
  railwayTokens: 'https://railway.com/account/tokens',
  vercelTokens: 'https://vercel.com/account/tokens',
  whatsAppShare: 'https://wa.me/',
  telegramShare: 'https://t.me/share/url',
} as const;
