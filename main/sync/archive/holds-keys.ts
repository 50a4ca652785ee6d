import { extname } from 'node:path';
import { decodeText } from '../../../common/formats/decode-text.ts';
import { secretValues } from '../../agent/sending/capture-secrets.ts';
import { holdsVariables } from '../../projects/running/env-local.ts';
import type { ArchiveEntry } from '../../publishing/archive/tar-gz.ts';

const keyStore = /\.(p12|pfx|jks|keystore)$/i;

/** Whether an attached file would hand the person's keys to everybody who has the chat. */
export function holdsKeys({ path, content }: ArchiveEntry): boolean {
  // Under its new name, an attached `.env.local` or `shop.env` ends in `.env`.
  if (keyStore.test(path) || holdsVariables(extname(path))) return true;
  const isText = !decodeText(content.subarray(0, 1024)).includes('\0');
  return isText && secretValues(decodeText(content)).length > 0;
}
