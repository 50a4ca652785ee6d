import type { Variables } from '../../../common/formats/env-text.ts';
import type { DeployTarget } from '../../../shared/records/publishing/push-key.ts';

export interface TargetSearch {
  /** `owner/name` */
  repo?: string | null;
  /** With which the app's variables begin. */
  prefix?: string | null;
}

export type FoundTarget = { target: DeployTarget } | { choose: DeployTarget[] } | { none: true };

export type DeployState = 'success' | 'failed' | 'building';

/** What is done in a person's account at a host, with their token. */
export interface HostingAdapter {
  find(token: string, search: TargetSearch): Promise<FoundTarget>;
  /** Writes production variables, leaves all others alone, and begins a deployment. */
  set(token: string, target: DeployTarget, variables: Variables): Promise<void>;
  /** Of the deployment that began at `since`. */
  state(token: string, target: DeployTarget, since?: number): Promise<DeployState>;
}

/** The host's clock may be a little behind ours. */
export const isEarlierDeployment = (createdAt: number, since: number): boolean => createdAt < since - 5_000;
