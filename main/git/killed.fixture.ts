// Merges what was fetched into the folder, or rolls it back to a version, and is killed right after so many steps that
// change the disk.
import fs from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { mergeFetched } from './branches/merge-fetched.ts';
import { rollbackTo } from './branches/roll-back.ts';

const [dir = '', steps, version] = process.argv.slice(2);
let left = Number(steps);

const counted =
  <Given extends unknown[]>(step: (...args: Given) => void) =>
  (...args: Given) => {
    step(...args);
    if (--left === 0) process.kill(process.pid, 'SIGKILL');
  };
fs.renameSync = counted(fs.renameSync);
fs.rmSync = counted(fs.rmSync);
syncBuiltinESMExports();

if (version) await rollbackTo(dir, version);
else await mergeFetched(dir, 'main', 'theirs');
