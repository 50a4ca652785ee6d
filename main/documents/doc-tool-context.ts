import type { Windows } from '../../desktop/windows.ts';
import type { SeenFiles } from './paths/seen-files.ts';

/** What printing and drawing need of the desktop shell. */
export type HiddenPages = Pick<Windows, 'session' | 'openHiddenPage'>;

/** Where the document tools of one turn work. */
export interface DocToolContext {
  /** The project folder. */
  root: string;
  windows: HiddenPages;
  /** The absolute paths of the documents attached to the current turn. */
  attachments(): string[];
  /** An attachment is stored under a random name; this is the one that the person knows. */
  attachedAs?(file: string): string | undefined;
  /** Hears of every document written, by its path in the project. */
  onFile?(path: string): void;
  userDirs?: { desktop: string; downloads: string };
  /** When the turn began. */
  since?: number;
  seen?: SeenFiles;
}
