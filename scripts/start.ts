/** Starts the application from its sources. An address of the `velmora` scheme may stand behind the command. */
import { join } from 'node:path';
import { startApp } from '../main/start/start-app.ts';
import { buildInterface } from './build-interface.ts';
import { startLocalCloud } from './local-cloud.ts';
import { placeTools, seedStore } from './seed.ts';

await startApp({
  packaged: false,
  command: [process.execPath, import.meta.filename],
  prepare: async (userData) => {
    const cloud = async () => {
      process.env.VELMORA_CLOUD_URL ||= await startLocalCloud({
        stateFolder: join(userData, 'local-cloud'),
        anyPort: process.env.VELMORA_USER_DATA !== undefined,
      });
    };
    await Promise.all([cloud(), buildInterface(), placeTools()]);
  },
});

// The first project needs these packages; later starts find them.
seedStore((line) => console.log(`[seed] ${line}`)).catch((error: unknown) => {
  console.warn('[seed] New products will need the network:', error);
});
