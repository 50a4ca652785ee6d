import { randomUUID } from 'node:crypto';
import { mkdir, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { after } from '../../common/waiting/sleep.ts';
import { html } from '../../dev/cloud/pages/html.ts';

const keptMs = 10 * 60_000;

/**
 * A file that only this user can read and that leads a browser on to `url`. The browser is given the file in place of
 * a secret address, since every user of the computer can read its command line.
 */
export async function writeForwardingPage(folder: string, url: string): Promise<string> {
  await mkdir(folder, { recursive: true, mode: 0o700 });
  const file = join(folder, `${randomUUID()}.html`);
  const page = html`<!doctype html>
<html><head><meta charset="utf-8"><title>Tova</title><meta http-equiv="refresh" content="0; url=${url}"></head></html>
`;
  await writeFile(file, page.text, { mode: 0o600 });
  after(keptMs, () => void rm(file, { force: true }).catch(() => {}));
  return file;
}
