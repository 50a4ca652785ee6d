import type { Folders } from './application/folders.ts';

export type QuitMoment = 'before' | 'will';

/** Our own process: where it lives, who it speaks to, how it ends. */
export interface Application {
  readonly name: string;
  readonly version: string;
  readonly packaged: boolean;
  readonly folders: Folders;
  /** The user's languages, best first, asked anew each time. Never empty. */
  languages(): string[];
  /** false: another one runs and has been given our arguments. Changes nothing in the user's folder. */
  claim(onSecondStart: (args: string[]) => void): Promise<boolean>;
  /**
   * Addresses of the scheme then arrive as the last argument of `command`: a program and its arguments. A failure is
   * only logged: the application works without.
   */
  registerScheme(scheme: string, command: string[]): Promise<void>;
  /** Hooks run in the order of adding, those of `before` first; none is waited for. */
  onQuit(moment: QuitMoment, hook: () => void): void;
  quit(exitCode?: number): void;
  /** true where there is no such folder. */
  readonly inApplicationsFolder: boolean;
  /** macOS: moves the application there, starts it from there and quits. false: nothing to move. */
  moveToApplicationsFolder(): Promise<boolean>;
}

export interface ApplicationOptions {
  name: string;
  version: string;
  packaged: boolean;
  /** In place of the usual folder for the user's data. */
  userData?: string;
}
