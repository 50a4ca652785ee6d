/** Starts a packaged application. An address of the `velmora` scheme may stand behind the command. */
import { readFileSync } from 'node:fs';
import { enableCompileCache } from 'node:module';
import { join } from 'node:path';
import { findFolders } from '../../desktop/application/folders.ts';
import { namedCloudUrl } from '../cloud/address.ts';

const { program, userData } = findFolders({
  name: 'Tova',
  packaged: true,
  userData: process.env.VELMORA_USER_DATA || undefined,
});
enableCompileCache(join(userData, 'compiled'));
const packagedFor: { cloudUrl: string; packKey?: string } = JSON.parse(
  readFileSync(join(program, 'package.json'), 'utf8'),
);

const { startApp } = await import('./start-app.ts');
await startApp({
  packaged: true,
  command: [process.execPath, import.meta.filename],
  prepare: async (_userData, desktop) => ({
    cloudUrl: namedCloudUrl() ?? packagedFor.cloudUrl,
    desktop,
    stores: { packKey: packagedFor.packKey },
  }),
});
