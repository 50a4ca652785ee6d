/*
 * Declares, as types alone, what the push key operations are given: some members of the publishing
 * parts, and besides them a secret store, the clipboard and Apple's sites.
 */
import type { SecretStore } from '../../../common/files/writing/secret-file.ts';
import type { Sleep } from '../../../common/waiting/sleep.ts';
import type { Clipboard } from '../../../desktop/system.ts';
import type { PublishingParts } from '../../publishing/board/parts.ts';
import type { Sites } from '../apple/sites.ts';

type FromPublishing =
  | 'handle'
  | 'projects'
  | 'git'
  | 'cloud'
  | 'ensureCloudApp'
  | 'redeployBackend'
  | 'isBusy'
  | 'dialogs'
  | 'downloads'
  | 'log';

/** What the operations on push keys work with. */
export interface PushParts extends Pick<PublishingParts, FromPublishing> {
  userData: string;
  secrets: SecretStore;
  /**
   * Narrowed to writing: a key can be copied out, but nothing here reads the clipboard.
   */
  clipboard: Pick<Clipboard, 'writeText'>;
  sites: Sites;
  sleep?: Sleep;
}
