import type { HostingProvider } from '../../shared/records/publishing/push-key.ts';
import { Kept } from '../cloud/kept.ts';

/** A service at Railway, or a project at Vercel. Its variables live in memory only. */
export interface Backend {
  id: string;
  name: string;
  /** `owner/name` */
  repo?: string;
  /** Vercel only; without it, the personal scope. */
  teamId?: string;
  variables: Record<string, string>;
  /** When each began, the newest first. */
  deployments: number[];
  /** How its deployments end; unless told, well. */
  ending?: 'failure' | 'never';
  /** Its variables can't be read just now. */
  unreadable?: boolean;
}

/** Any token opens the account, but one that begins with `wrong`; one that begins with `read` changes nothing. */
export interface HostCall {
  method: string;
  url: URL;
  body: unknown;
  may: 'nothing' | 'read' | 'write';
}

export type HostAnswer = [status: number, body: object];

export interface OwnApp {
  repo?: string;
  /** One that its code reads. */
  variable: string;
}

/** By cloud app: those whose backend the local cloud has called the person's own. It writes, the hosts read. */
export const ownApps = (folder: string) =>
  new Kept<{ apps: Record<string, OwnApp> }>(
    folder,
    'stand-in-own-backends',
    { apps: {} },
    { apps: { '*': { 'repo?': 'string', variable: 'string' } } },
  );

/** An account at each host that has a backend for each of these apps. */
export function backendsOfOwnApps(folder: string): (host: HostingProvider) => Backend[] {
  const made = new Map<string, Backend>();
  return (host) =>
    Object.entries(ownApps(folder).value.apps).map(([id, { repo, variable }]) => {
      const key = `${host} ${id}`;
      const name = `${repo?.split('/').at(-1) ?? 'backend'} (local stand-in)`;
      const backend = made.get(key) ?? { id, name, repo, variables: { [variable]: '' }, deployments: [0] };
      made.set(key, backend);
      return backend;
    });
}
