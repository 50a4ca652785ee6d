import { join } from 'node:path';
import type { Application } from '../application.ts';
import { startAlone } from '../system/start-alone.ts';
import type { Updates } from '../updates.ts';
import { downloadChecked } from './download.ts';
import { readOffer } from './feed.ts';
import { assertReplaceable, installer, placeOf, unpackBeside } from './install.ts';

/** `feed`: the address of a folder with `latest.yml` (macOS: `latest-mac.yml`) and the archives it names. */
export function createUpdates({ feed, application }: { feed: string; application: Application }): Updates {
  const folder = join(application.folders.userData, 'updates');
  const place = placeOf(application.folders, process.platform);
  let ready: string | undefined;
  let restart = false;
  application.onQuit('will', () => {
    if (!ready) return;
    void startAlone(installer({ archive: ready, place, restart, pid: process.pid }, process.platform));
  });
  return {
    check: () => readOffer(feed, process.platform),
    download: async (update, options) => {
      if (!application.packaged) throw new Error('Only an installed application can be updated');
      await assertReplaceable(place.folder);
      ready = undefined;
      const archive = await downloadChecked({ feed, update, folder, ...options });
      await unpackBeside(place.folder, archive, options.signal);
      ready = archive;
    },
    install: () => {
      if (!ready) throw new Error('No update has been downloaded');
      restart = true;
      application.quit();
    },
  };
}
