import fs from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';

/** For tests: another program holds this file as on Windows, until the answer is called. No other system has such locks. */
export function holdFile(path: string): () => void {
  const { readFileSync } = fs;
  const { readFile } = fs.promises;
  const refuse = (asked: unknown) => {
    if (asked === path)
      throw Object.assign(new Error(`EBUSY: resource busy or locked, open '${path}'`), { code: 'EBUSY' });
  };
  const set = (now: typeof readFileSync, later: typeof readFile) => {
    fs.readFileSync = now;
    fs.promises.readFile = later;
    syncBuiltinESMExports();
  };
  const now = (...given: Parameters<typeof readFileSync>) => {
    refuse(given[0]);
    return readFileSync(...given);
  };
  const later = async (...given: Parameters<typeof readFile>) => {
    refuse(given[0]);
    return readFile(...given);
  };
  set(now as typeof readFileSync, later as typeof readFile);
  return () => set(readFileSync, readFile);
}
