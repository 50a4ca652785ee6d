import type { Dialogs } from '../../../desktop/system.ts';
import type { GitRunResult } from '../../../shared/bridge/areas/git.ts';
import type { StorePlatform } from '../../../shared/records/product-code.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { CloudBuild } from '../../../shared/records/publishing/cloud-app.ts';
import type { PublishClient } from '../../cloud/endpoints/publish-client.ts';
import type { Git } from '../../git/git.ts';
import type { GitTarget } from '../../git/remote/address.ts';
import type { ProjectSettings } from '../../projects/records/settings.ts';
import type { GitTokens } from '../../repositories/token-store.ts';
import type { RunPnpm } from '../builds/preparing/pnpm.ts';
import type { PublishContext } from '../publish-context.ts';
import type { PublishTarget } from '../publish-target.ts';
import type { WorkInFlight } from '../work-in-flight.ts';

/** What the board asks of the stores. Only tests may leave any out. */
export interface BoardHooks {
  /** Has Apple allow what the app uses, before it is built. */
  ensureCapabilities?(target: PublishTarget): Promise<void>;
  /** A build for a store has begun, so what stood in the way of one doesn't any more. */
  buildBegun?(projectId: string, platform: StorePlatform): void;
  /** An iOS build has begun that should reach TestFlight by itself. */
  watchBuild?(projectId: string, build: CloudBuild): void;
  /** Whether a build is on its way to TestFlight, and whether the cloud hands it in. */
  testflight?: { has(projectId: string): boolean; viaCloud(projectId: string): boolean };
  buildRemoved?(projectId: string, buildId: string): void | Promise<void>;
}

/** What the board's operations work with. */
export interface PublishingParts extends PublishContext {
  templateRoot: string;
  /** The application's own. */
  version: string;
  git: Git;
  settings: Pick<ProjectSettings, 'read' | 'update'>;
  client: PublishClient;
  runPnpm: RunPnpm;
  inFlight: WorkInFlight;
  hooks: Readonly<BoardHooks>;
  /** The tokens that people typed for their repositories. */
  creds: Pick<GitTokens, 'set'>;
  /** What opens the project's repository: the cloud's token for it, the person's own, or their GitHub account's. */
  repoToken(project: ProjectRecord): Promise<string | undefined>;
  /** Where the project's repository is now: its branch may have got another name. */
  followBranch(project: ProjectRecord, target: GitTarget): Promise<GitTarget>;
  githubToken(): Promise<string | undefined>;
  /** Brings an app that was made here up to date with the repository it is linked to. */
  pullLinked(project: ProjectRecord): Promise<GitRunResult | undefined>;
  /** Its files have changed. */
  touched(project: ProjectRecord): void;
  dialogs: Pick<Dialogs, 'open' | 'save'>;
  downloads: string;
  /** What is known here of the project's state in the cloud is out of date. */
  cloudChanged(projectId: string): void;
  /** A build of it has begun in the cloud. */
  published(project: ProjectRecord): void;
  /** Tells the makers of a failure that is no fault of the application, but that they want to know of. */
  report(error: Error, context: Record<string, string>): void;
}
