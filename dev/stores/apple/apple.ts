import type { IncomingHttpHeaders } from 'node:http';
import type { Spoken } from '../../cloud/http/language.ts';
import { Reply } from '../../cloud/http/router.ts';
import type { ToldReview } from '../../cloud/stores/app-store/told-reviews.ts';
import { TeamKeys } from './team.ts';

/** What the stand-in of Apple holds. A test changes these fields to make it behave otherwise. */
export class Apple {
  readonly folder: string;
  readonly keys: TeamKeys;
  /** By app. */
  readonly publishedPrivacy = new Map<string, unknown[]>();
  /** Counting it up signs everybody out. */
  session = 0;
  roles = ['ADMIN'];
  /** What a click on a key's download leads to. */
  download: 'key' | 'nothing' | 'other file' = 'key';
  /** False: even good tokens are refused, as those of a key that is too new. */
  takesTokens = true;
  /** The cloud acts out an app's review; the pages only show it. */
  reviewsOf: (ascAppId: string) => Promise<ToldReview[]> = async () => [];
  /** Sees each request of somebody signed in first, and may answer in its place. */
  intercept?: (visit: Visit) => Reply | undefined;

  constructor(folder: string) {
    this.folder = folder;
    this.keys = new TeamKeys(folder);
  }
}

export interface Visit {
  method: string;
  url: URL;
  headers: IncomingHttpHeaders;
  locale: Spoken;
  body: string;
}

/** Answers somebody who is signed in; `undefined` for a path that isn't its own. */
export type Pages = (visit: Visit) => Reply | undefined | Promise<Reply | undefined>;

/** A key's file, once only. Status 204 leaves the browser where it is. */
export async function keyDownload(apple: Apple, id: string): Promise<Reply> {
  if (apple.download === 'nothing') return new Reply(204, {});
  const p8 = await apple.keys.handOut(id);
  if (!p8) return new Reply(410, {});
  const headers = {
    'content-type': 'application/octet-stream',
    'content-disposition': `attachment; filename="AuthKey_${id}.p8"`,
  };
  return new Reply(200, headers, apple.download === 'key' ? p8 : 'No key');
}
