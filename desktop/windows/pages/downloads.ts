import { constants } from 'node:fs';
import { copyFile, mkdir, rm } from 'node:fs/promises';
import { homedir } from 'node:os';
import { basename, extname, join } from 'node:path';
import { fitFileName } from '../../../common/files/names/fit-file-name.ts';
import { errorCode } from '../../../common/files/writing/replace-file.ts';
import type { BrowserSession } from '../../browser-link.ts';
import type { WindowsOptions } from '../../windows.ts';

export interface Download {
  url: string;
  frameId: string;
  /** The name that the page or its server gave. */
  name: string;
  /** Where it lies, under a name of the browser's, once it is complete. */
  file: Promise<string>;
  cancel(): void;
}

/** Saves every download of the browser in `folder` and tells about it as it begins. */
export async function watchDownloads(
  root: BrowserSession,
  folder: string,
  onBegin: (download: Download) => void,
): Promise<void> {
  const running = new Map<string, PromiseWithResolvers<string>>();
  root.on('Browser.downloadWillBegin', ({ guid, url, frameId, suggestedFilename }) => {
    const end = Promise.withResolvers<string>();
    end.promise.catch(() => {});
    running.set(guid, end);
    onBegin({
      ...{ url, frameId, name: basename(suggestedFilename), file: end.promise },
      cancel() {
        root.send('Browser.cancelDownload', { guid }).catch(() => {});
        // A short one is complete before the browser hears of it.
        end.promise.then((file) => rm(file, { force: true })).catch(() => {});
      },
    });
  });
  root.on('Browser.downloadProgress', ({ guid, state }) => {
    const end = running.get(guid);
    if (!end || state === 'inProgress') return;
    running.delete(guid);
    if (state === 'completed') end.resolve(join(folder, guid));
    else end.reject(new Error('The download was not completed'));
  });
  root.gone.then(() => {
    for (const end of running.values()) end.reject(new Error('The browser has been closed'));
  });
  await mkdir(folder, { recursive: true, mode: 0o700 });
  await saveDownloadsIn(root, folder);
}

/** Anyone else who is attached to the browser, such as a test, may have chosen another folder since. */
export async function saveDownloadsIn(root: BrowserSession, folder: string): Promise<void> {
  await root.send('Browser.setDownloadBehavior', {
    behavior: 'allowAndName',
    downloadPath: folder,
    eventsEnabled: true,
  });
}

/** Brings a download that nobody else waits for to the user's other ones. Answers its path, if it arrived. */
export function keepForUser(
  { file, name }: Download,
  { downloads = join(homedir(), 'Downloads'), log }: WindowsOptions,
): Promise<string | undefined> {
  return file
    .then((path) => keepDownload(path, downloads, name))
    .catch((error) => {
      log?.(`[window] ${name} was not saved: ${error}`);
      return undefined;
    });
}

/** Disks take 255, and some file systems add to them. */
const nameBytes = 240;

/** Moves a finished download to where the user looks for it, beside whatever has its name already. */
async function keepDownload(file: string, folder: string, name: string): Promise<string> {
  const extension = extname(name);
  const stem = name.slice(0, name.length - extension.length);
  try {
    await mkdir(folder, { recursive: true });
    for (let copy = 0; ; copy += 1) {
      const ending = copy === 0 ? extension : ` (${copy})${extension}`;
      const path = join(folder, fitFileName(stem, ending, nameBytes));
      try {
        // Takes the name, and fails where it is taken.
        await copyFile(file, path, constants.COPYFILE_EXCL);
        return path;
      } catch (error) {
        if (errorCode(error) !== 'EEXIST') throw error;
      }
    }
  } finally {
    // Nobody looks for it there, and the disk may be full.
    await rm(file, { force: true });
  }
}
