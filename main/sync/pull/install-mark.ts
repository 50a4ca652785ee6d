import { join } from 'node:path';

/** A file that is there until the packages which have come with a pull are installed. */
export const installMark = (dir: string): string => join(dir, '.velmora', 'sync-pull.install');
