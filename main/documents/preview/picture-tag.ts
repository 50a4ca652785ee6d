import { contentTypeOf } from '../../../common/files/content-type.ts';

/** A picture of a package, carried inside the page. */
export const pictureTag = (name: string, bytes: Buffer): string =>
  `<img alt="" src="data:${contentTypeOf(name)};base64,${bytes.toString('base64')}">`;
