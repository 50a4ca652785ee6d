import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { build, preview } from 'vite';

const root = join(import.meta.dirname, '../../..');

/** Serves the gallery of all controls, which the built interface leaves out, for the window to show. */
export async function serveGallery(): Promise<{ address: string; close(): Promise<void> }> {
  const outDir = await mkdtemp(join(tmpdir(), 'tova-gallery-'));
  await build({
    configFile: join(root, 'vite.config.ts'),
    root: join(root, 'renderer/gallery'),
    build: { outDir },
    logLevel: 'error',
  });
  const server = await preview({
    configFile: false,
    build: { outDir },
    preview: { host: '127.0.0.1', port: 0 },
    logLevel: 'error',
  });
  return {
    address: server.resolvedUrls?.local[0] ?? '',
    async close() {
      await server.close();
      await rm(outDir, { recursive: true, force: true });
    },
  };
}
