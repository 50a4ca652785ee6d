/** Starts the application from its sources. An address of the `velmora` scheme may stand behind the command. */
import { enableCompileCache } from 'node:module';
import { join } from 'node:path';

// The window opens a third of a second sooner when the sources needn't be compiled again.
enableCompileCache(join(import.meta.dirname, '../dist/compiled'));
const { startFromSources } = await import('./start/start-from-sources.ts');
await startFromSources([process.execPath, import.meta.filename]);
