import type { ShareInvite } from '../../../shared/bridge/areas/sync.ts';
import type { CloudApp, CloudAppDetail } from '../../../shared/records/publishing/cloud-app.ts';
import type { BackendStaleness } from '../../../shared/release/backend-staleness.ts';
import { makeStore } from '../../ui/store.ts';

/** How a project stands to what is published of it. */
export interface CloudStatus {
  url?: string;
  /** Without an address: it went live from this computer in another account. */
  elsewhere?: true;
  publishedAt?: string;
  /** Files or variables have changed since. */
  changed: boolean;
  changedFiles: number;
  changedList: readonly string[];
  stale?: BackendStaleness;
  stage?: CloudApp['stage'];
  slug?: string;
  /** How the last change of the store listing has reached the store. */
  sync?: CloudAppDetail['releaseSync'];
}

type ByProject<Value> = Readonly<Record<string, Value | undefined>>;

/** What the cloud knows of the person's products. */
export interface CloudState {
  /** `undefined` for a project without a cloud app; no entry for one of which the cloud has told nothing yet. */
  cloudStatus: ByProject<CloudStatus>;
  /** The owners' names and pictures, for the projects of others. */
  sharedFrom: ByProject<string>;
  sharedAvatars: ByProject<string>;
  /** Those of them that the person is no longer part of. */
  shareEnded: ByProject<true>;
  invites: readonly ShareInvite[];
  respondingInvite?: { id: string; action: 'accept' | 'decline' };
  /** What the cloud holds and this computer doesn't. */
  restorableIds: readonly string[];
  restorableLoaded: boolean;
  /** Those of them that the person no longer wants to hear about; missing until known. */
  dismissedHints?: readonly string[];
  dismissingHints?: boolean;
  hintError?: string;
  sidebarNotice?: string;
  /** The projects whose newer version is on its way. */
  pulling: readonly string[];
}

export const cloud = makeStore<CloudState>({
  cloudStatus: {},
  sharedFrom: {},
  sharedAvatars: {},
  shareEnded: {},
  invites: [],
  restorableIds: [],
  restorableLoaded: false,
  pulling: [],
});
