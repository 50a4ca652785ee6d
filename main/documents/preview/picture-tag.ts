import { contentTypeOf } from '../../../common/files/names/content-type.ts';

/** A picture of a package, carried inside the page. */
export const pictureTag = (name: string, bytes: Buffer): string =>
  `<img alt="" src="data:${contentTypeOf(name)};base64,${bytes.toString('base64')}">`;
