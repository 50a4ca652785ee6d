import { readdir, readFile } from 'node:fs/promises';

/** The processes of this computer whose command line has this text in it. */
export async function findProcesses(text: string): Promise<{ pid: number; command: string }[]> {
  const pids = (await readdir('/proc')).filter((name) => /^\d+$/.test(name));
  const found = await Promise.all(
    pids.map(async (pid) => {
      const line = await readFile(`/proc/${pid}/cmdline`, 'utf8').catch(() => '');
      return { pid: Number(pid), command: line.replaceAll('\0', ' ').trim() };
    }),
  );
  return found.filter(({ command }) => command.includes(text));
}
