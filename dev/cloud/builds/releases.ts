import type { AppBilling } from '../../../shared/bridge/areas/cloud.ts';
import type { StorePlatform } from '../../../shared/records/product-code.ts';
import type { AppStoreExtras } from '../../../shared/records/publishing/app-store-release.ts';
import type { CloudBuild, SubmitTrack } from '../../../shared/records/publishing/cloud-app.ts';
import type { KeystoreSummary } from '../../../shared/records/publishing/publishing.ts';
import type { ReleaseDraft } from '../../../shared/records/publishing/release-workflow.ts';
import type { CloudGround } from '../ground.ts';
import type { Shape } from '../http/shape.ts';
import type { Kept } from '../kept.ts';
import type { CloudSettings } from '../settings.ts';
import type { AppStoreRecord } from '../stores/app-store/app-store-record.ts';
import type { PlayRecord } from '../stores/play/play-record.ts';

/** Work whose end is settled when it begins: the clock alone moves it on, also while the cloud is off. */
export interface Timed {
  at: number;
  takesMs: number;
}

export type BuildFailure = Pick<
  CloudBuild,
  'error' | 'failure_summary' | 'failure_plain' | 'failure_fix_hint'
>;

export interface StoredBuild extends Timed {
  id: string;
  platform: StorePlatform;
  kind: CloudBuild['kind'];
  profile: CloudBuild['profile'];
  versionName?: string;
  versionCode: number;
  /** The bundle id or package name. */
  identifier?: string;
  fingerprint: string;
  files: number;
  outcome: 'ready' | 'failed' | 'needs_build';
  failure?: BuildFailure;
  canceledAt?: number;
  autoSubmit?: 'testflight';
  /** The moment for submitting it unasked has passed. */
  autoSubmitSeen?: true;
}

export interface StoredSubmission extends Timed {
  id: string;
  buildId: string;
  platform: StorePlatform;
  track: SubmitTrack;
  versionCode: number;
  versionName?: string;
  /** The bundle id or package name under which the store took it. */
  identifier?: string;
  error?: string;
  testflightFailure?: CloudSettings['testflightFailure'];
  /** Google Play takes an app's first release as a draft. */
  first?: boolean;
}

/** All that the cloud knows of one app's way to its users. Lists have the newest first. */
export interface Release {
  builds: StoredBuild[];
  submissions: StoredSubmission[];
  /** Stays when builds are deleted. */
  lastVersionCode: Partial<Record<StorePlatform, number>>;
  testers: string[];
  revision: number;
  draft?: ReleaseDraft;
  /** What the listing begins in: the language of whoever opened it first. */
  language?: ReleaseDraft['listing']['language'];
  /** The names of the uploaded pictures. */
  pictures: string[];
  privacyText?: string;
  play?: PlayRecord;
  appStore?: AppStoreRecord;
  extras?: AppStoreExtras;
  keystore?: KeystoreSummary;
  billing?: Pick<AppBilling, 'status' | 'product'>;
  /** The platform registers the app with Apple and then submits this build. */
  ascSetup?: Timed & { buildId: string };
}

const timed = { id: 'string', at: 'number', takesMs: 'number' } as const;
const shape: Shape = {
  apps: {
    '*': {
      builds: [timed],
      submissions: [timed],
      lastVersionCode: { '*': 'number' },
      testers: ['string'],
      revision: 'number',
      pictures: ['string'],
      'appStore?': { reviews: [{ at: 'number', build: {} }], attachments: [{ id: 'string' }] },
      'play?': { tasks: { '*': timed } },
    },
  },
};

const noRelease = (): Release => ({
  builds: [],
  submissions: [],
  lastVersionCode: {},
  testers: [],
  revision: 0,
  pictures: [],
});

export class Releases {
  readonly #kept: Kept<{ apps: Record<string, Release> }>;

  constructor(cloud: Pick<CloudGround, 'keep'>) {
    this.#kept = cloud.keep('releases', { apps: {} }, shape);
  }

  of(appId: string): Release {
    return this.#kept.value.apps[appId] ?? noRelease();
  }

  change<R>(appId: string, edit: (release: Release) => R): R {
    return this.#kept.change(({ apps }) => {
      apps[appId] ??= noRelease();
      return edit(apps[appId]);
    });
  }
}
