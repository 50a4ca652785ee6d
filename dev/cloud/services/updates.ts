/*
 * Answers the application's question for its minimum version, shows the download page, and streams
 * single files from `updates`, where a path is a system folder and a file name.
 */
import { createReadStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import { join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import type { Cloud } from '../cloud.ts';
import { notFound, type Routes, written } from '../http/router.ts';
import { downloadPage } from '../pages/download.ts';

/** Which version the application must have, and where newer ones lie: files put into the folder `updates`. */
export function updates(cloud: Cloud): Routes {
  return {
    'GET /api/desktop/min-version': () => cloud.settings.minVersion ?? { minVersion: '0.0.0' },
    'GET /download/:system': (call) => downloadPage(call, join(cloud.folder, 'updates')),
    'GET /updates/:system/:file': async ({ params, response }) => {
      const names = [params.system ?? '', params.file ?? ''];
      // A name must start with a letter, digit, underscore or hyphen and can hold no slash, so
      // `..`, hidden files and empty names end as not found before the disk is touched.
      if (!names.every((name) => /^[\w-][\w.+ -]*$/.test(name))) throw notFound();
      const path = join(cloud.folder, 'updates', ...names);
      const file = await stat(path).catch(() => null);
      if (!file?.isFile()) throw notFound();
      response.writeHead(200, { 'content-length': file.size, 'cache-control': 'no-store' });
      await pipeline(createReadStream(path), response);
      return written;
    },
  };
}
