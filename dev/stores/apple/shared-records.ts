import { Kept } from '../../cloud/kept.ts';
import type { TeamKey } from './team.ts';

// The local cloud and the stand-ins run in different processes. One writes each of these, the other reads it anew.

/** The team of the platform's own account. */
export const hostedTeamId = 'STANDIN002';

/** The public halves of the push keys that the cloud has handed out. */
export const hostedPushKeys = (folder: string) =>
  new Kept<{ keys: TeamKey[] }>(
    folder,
    'stand-in-hosted-push-keys',
    { keys: [] },
    { keys: [{ id: 'string', publicKey: 'string' }] },
  );

/** What is turned on in the portal, by the portal's id of the bundle id. */
export const bundleCapabilities = (folder: string) =>
  new Kept<{ rows: Record<string, string[]> }>(
    folder,
    'stand-in-apple-capabilities',
    { rows: {} },
    { rows: { '*': ['string'] } },
  );
