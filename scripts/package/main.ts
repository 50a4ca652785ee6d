/** `npm run package -- --cloud <address> [--version 1.2.3] [--notes <text>] [--out <folder>]` */
import { join, resolve } from 'node:path';
import { parseArgs } from 'node:util';
import { namedCloudUrl } from '../../main/cloud/address.ts';
import manifest from '../../package.json' with { type: 'json' };
import { packageApplication } from './package-application.ts';

const { values } = parseArgs({
  options: {
    cloud: { type: 'string', default: namedCloudUrl() ?? '' },
    version: { type: 'string', default: manifest.version },
    notes: { type: 'string', default: '' },
    out: { type: 'string', default: join(import.meta.dirname, '../../dist/package') },
  },
});

try {
  const { cloud, version, notes, out } = values;
  const packKey = process.env.TOVA_STORE_PACK_KEY;
  const made = await packageApplication(
    { cloudUrl: cloud, packKey, version, notes, out: resolve(out) },
    console.log,
  );
  console.log(`\nThe application: ${made.application}\nFor the cloud to serve under /updates: ${made.feed}`);
} catch (error) {
  console.error(error instanceof Error ? error.message : error);
  process.exitCode = 1;
}
