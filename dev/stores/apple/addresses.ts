/** One sign-in counts for all names below it. No browser looks for these outside its own computer. */
export const sharedDomain = 'apple.localhost';

export const appleOrigins = {
  appStoreConnect: `http://connect.${sharedDomain}`,
  appleDeveloper: `http://developer.${sharedDomain}`,
  appleSignIn: `http://id.${sharedDomain}`,
};

/** How the application reaches the stand-in that answers at this port, and nothing of the real Apple. */
export const appleStandIn = (port: number) => ({
  hosts: { ...appleOrigins, appStoreConnectApi: `http://127.0.0.1:${port}` },
  browsers: {
    profilePrefix: 'stand-in-',
    flags: [
      `--host-resolver-rules=MAP *.${sharedDomain} 127.0.0.1:${port},MAP * ~NOTFOUND`,
      // A proxy would look the names up itself.
      '--no-proxy-server',
      '--password-store=basic',
      '--use-mock-keychain',
    ],
  },
});
