/** The key with which an app's server sends messages to iPhones. */
export interface PushKeyState {
  /** The app sends any. */
  uses: boolean;
  bundleId: string | null;
  /** The variables under which the server looks for it. */
  envNames: Record<PushKeyValue, string>;
  key: PushKey | null;
  /** The team of the key stored last, as a proposal. */
  lastTeamId: string | null;
  /** The key couldn't be written down, and is gone when the application quits. */
  unsaved?: boolean;
}

export type PushKeyValue = 'p8' | 'keyId' | 'teamId' | 'topic';

export interface PushKey {
  keyId: string;
  teamId: string;
  fileName: string;
  /** What Apple said to it; null when it was never tried. */
  check: 'ok' | 'wrong_key' | 'wrong_topic' | 'network' | null;
  checkedAt: string | null;
  /** The server that has it. */
  backend: { provider: HostingProvider; service: string; at: string } | null;
}

/** Where the app's own server may run. */
export const hostingProviders = ['railway', 'vercel'] as const;
export type HostingProvider = (typeof hostingProviders)[number];

export const providerNames: Record<HostingProvider, string> = { railway: 'Railway', vercel: 'Vercel' };

/** A service of the person's host that can take variables. */
export interface DeployTarget {
  provider: HostingProvider;
  id: string;
  label: string;
  projectId: string;
  environmentId?: string;
  teamId?: string;
}

export interface PushBackendRequest {
  projectId: string;
  provider?: HostingProvider;
  /** One that the person has just pasted. */
  token?: string;
  choice?: DeployTarget;
  /** Writes the key even when the server has it. */
  force?: boolean;
}

export type PushBackendResult =
  | { status: 'done'; state: PushKeyState }
  /** With the provider when its account has no fitting service, and may be the wrong one. */
  | { status: 'failed'; error: string; provider?: HostingProvider }
  /** Ask again after a while. */
  | { status: 'pending'; error?: string | null }
  /** With an error when the last token was refused. */
  | { status: 'needToken'; provider: HostingProvider | null; error?: string }
  | { status: 'choose'; provider: HostingProvider; options: DeployTarget[] };
