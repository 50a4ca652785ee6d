export interface PreviewStart {
  /** Also tries again what failed before. */
  clearCache?: boolean;
  /** Without the server that a plain website's maker has for its pages. */
  pagesOnly?: boolean;
}

/** A project's development server; its port and addresses are null while it is stopped. */
export interface PreviewState {
  status: 'stopped' | 'starting' | 'ready' | 'error';
  /** When it was last asked to start. */
  startedAt?: number;
  port: number | null;
  /** Where its front page is. */
  url: string | null;
  /** The same page for a phone in the local network. */
  lanUrl: string | null;
  /** The API server of an app that has one. */
  apiUrl: string | null;
  apiLanUrl: string | null;
  /** Why it didn't start, or may not, in words for the person. */
  failure?: string;
}
