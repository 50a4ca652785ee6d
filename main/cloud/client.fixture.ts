import { type CloudClient, createCloudClient } from './client.ts';

/** For tests: the cloud as somebody reaches it who stays signed in. */
export const signedInClient = (cloudUrl: string, token: string): CloudClient =>
  createCloudClient({
    session: {
      cloudUrl,
      accessToken: async () => token,
      refresh: async () => null,
      state: () => ({ user: null, cloudUrl, llmRoute: 'cloud' }),
    },
  });
