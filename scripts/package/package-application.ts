import { createHash, createPublicKey } from 'node:crypto';
import { cpSync, createReadStream, existsSync } from 'node:fs';
import { mkdir, rm, stat, writeFile } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { create } from 'tar';
import { collectFiles } from '../../common/files/walk-files.ts';
import { replaceFile } from '../../common/files/writing/replace-file.ts';
import { feedFileOf } from '../../desktop/updates/feed.ts';
import { bundledTools } from '../../main/toolchain/find-tools.ts';
import { buildInterface } from '../build-interface.ts';
import { placeTools, seedStore, toolPackages } from '../seed.ts';
import { layoutFor } from './layout.ts';
import { licencesOf } from './licences.ts';
import { neededPackages } from './needed-packages.ts';

export interface Release {
  cloudUrl: string;
  /** The public key of that cloud's store scripts, as PEM. */
  packKey?: string;
  version: string;
  notes: string;
  out: string;
}

const root = join(import.meta.dirname, '../..');
const codeFolders = ['main', 'worker', 'desktop', 'common', 'shared'];
const forDevelopers = /\.(test|bench|fixture)\.tsx?$|\/fixtures\/|tsconfig\.json$/;

/** Lays out the application for this system, and beside it the archive and feed from which others update to it. */
export async function packageApplication(release: Release, say: (line: string) => void = () => {}) {
  const { version, out } = release;
  const cloudUrl = checkedCloud(release.cloudUrl);
  const packKey = release.packKey && checkedPackKey(release.packKey);
  if (!/^\d+\.\d+\.\d+$/.test(version))
    throw new Error(`A version is three numbers, such as 1.2.3, not "${version}".`);
  await Promise.all([buildInterface(), placeTools().then(seedStore)]);

  say(`Laying out Tova ${version} …`);
  const layout = layoutFor(process.platform, version);
  const application = join(out, layout.folder);
  await rm(application, { recursive: true, force: true });
  await fillResources(join(application, layout.resources), { version, cloudUrl, packKey });
  for (const [path, text] of Object.entries(layout.starters)) {
    await mkdir(dirname(join(application, path)), { recursive: true });
    await writeFile(join(application, path), text, { mode: 0o755 });
  }

  say('Packing it …');
  const feed = join(out, 'updates', `${process.platform}-${process.arch}`);
  await writeFeed(feed, application, release);
  return { application, feed };
}

/** Updates and sign-ins come from there, so it must be known who answers. */
function checkedCloud(address: string): string {
  const url = URL.parse(address);
  if (!url) throw new Error('Name the cloud of this application: npm run package -- --cloud https://…');
  const local = url.protocol === 'http:' && ['127.0.0.1', 'localhost'].includes(url.hostname);
  if (url.protocol !== 'https:' && !local) throw new Error('The address of a cloud begins with https://.');
  return address.replace(/\/$/, '');
}

/** Only ever the public half goes into the application. */
function checkedPackKey(pem: string): string {
  const key = createPublicKey(pem);
  if (key.asymmetricKeyType !== 'ed25519') throw new Error('The key of the store scripts is an Ed25519 key.');
  return key.export({ type: 'spki', format: 'pem' }).toString();
}

async function fillResources(
  resources: string,
  facts: Pick<Release, 'version' | 'cloudUrl' | 'packKey'>,
): Promise<void> {
  const app = join(resources, 'app');
  const lists = await Promise.all(codeFolders.map((start) => collectFiles(root, { start })));
  const code = lists.flat().filter((file) => !forDevelopers.test(file));
  const copy = (from: string, to: string) =>
    cpSync(join(root, from), to, {
      recursive: true,
      filter: (path) => basename(path) !== 'node_modules',
    });
  const packages = neededPackages(root, code);
  for (const path of [...code, 'dist/renderer', ...packages]) copy(path, join(app, path));
  await writeFile(
    join(resources, 'licences.txt'),
    licencesOf(root, [...packages, ...(await packagesOfPage()), ...packagesOfTools()]),
  );
  const { nodeBin, pnpmBin } = bundledTools('runtime');
  for (const path of [nodeBin, pnpmBin, 'runtime/pnpm-store.tgz']) copy(path, join(resources, path));
  copy('packages/templates', join(resources, 'templates'));
  await writeFile(
    join(app, 'package.json'),
    JSON.stringify({ name: 'tova', type: 'module', ...facts }, null, 2),
  );
}

/** Of these the built page holds parts. */
async function packagesOfPage(): Promise<string[]> {
  const include = (name: string) => /\.(tsx?|css)$/.test(name) && !forDevelopers.test(name);
  const files = await collectFiles(root, { start: 'renderer', include });
  return [...neededPackages(root, files), 'node_modules/vite'];
}

const packagesOfTools = () =>
  Object.values(toolPackages).map((names) => {
    const folder = names.map((name) => `node_modules/${name}`).find((path) => existsSync(join(root, path)));
    if (!folder) throw new Error(`None of these packages is installed: ${names}`);
    return folder;
  });

async function writeFeed(folder: string, application: string, { version, notes }: Release): Promise<void> {
  const file = `Tova-${version}-${basename(folder)}.tar.gz`;
  const archive = join(folder, file);
  await mkdir(folder, { recursive: true });
  const options = { file: archive, cwd: dirname(application), portable: true, gzip: { level: 1 } };
  await create(options, [basename(application)]);
  const hash = createHash('sha512');
  await pipeline(createReadStream(archive), hash);
  const lines = [
    `version: ${version}`,
    `file: ${file}`,
    `size: ${(await stat(archive)).size}`,
    `sha512: ${hash.digest('base64')}`,
    `notes: ${JSON.stringify(notes)}`,
  ];
  // Last: a feed never names an archive that isn't whole.
  await replaceFile(join(folder, feedFileOf(process.platform)), `${lines.join('\n')}\n`);
}
