import type { ProtocolMapping } from 'devtools-protocol/types/protocol-mapping.js';

export type Commands = ProtocolMapping.Commands;
export type Events = ProtocolMapping.Events;

/** One attached page, frame or the browser itself. */
export interface BrowserSession {
  send<M extends keyof Commands>(
    method: M,
    ...params: Commands[M]['paramsType']
  ): Promise<Commands[M]['returnType']>;
  /** Returns the function that stops listening. */
  on<E extends keyof Events>(event: E, listener: (...args: Events[E]) => void): () => void;
  /**
   * Settles when the page has crashed or closed or the browser has gone; every pending command is rejected
   * then. A crashed page can be loaded again: ask anew for its next end.
   */
  readonly gone: Promise<'closed' | 'crashed'>;
}

export interface BrowserLink {
  readonly root: BrowserSession;
  /** The session that `Target.attachToTarget` named. */
  session(id: string): BrowserSession;
}

export interface BrowserStart {
  profileFolder: string;
  /** Sites are still told the name of a browser with windows. */
  windowless: boolean;
  /** First address of a visible browser: opened as a window without tabs and address bar. */
  firstPage?: string;
  languages?: string[];
  /** Linux only: the system's own parts are dark, and so is the window before its first page. */
  dark?: boolean;
  extraFlags?: string[];
}

/** A page or frame that waits for its first script. */
export interface WaitingTarget {
  id: string;
  kind: 'page' | 'frame';
  /** The page that opened it, if one did. */
  opener?: string;
  /** Opener and page share a thread: closing the page while it waits would freeze the opener. */
  sharesOpener: boolean;
  /** The page that a frame belongs to; a page names itself. */
  page: string;
}

export interface RunningBrowser extends BrowserLink {
  readonly pid: number;
  readonly version: string;
  readonly windowless: boolean;
  /** The name that sites are told in place of its own; empty when that will do. */
  readonly userAgent: string;
  /** Called for each new page or frame while it still waits; it is let go when the promise settles. */
  onAttached(prepare: (session: BrowserSession, target: WaitingTarget) => Promise<void>): void;
  readonly exited: Promise<{ code: number | null; signal: string | null }>;
  /** One that takes longer is killed. */
  close(limitMs?: number): Promise<void>;
}
