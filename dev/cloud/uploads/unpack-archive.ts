import { mkdir, readdir, rm } from 'node:fs/promises';
import { relative } from 'node:path';
import { runProgram } from '../../../common/processes/run-program.ts';
import { Refusal } from '../http/router.ts';

/**
 * Unpacks an upload into a new folder and counts its files. The system's tar does it, so that an archive which only
 * our own reader understands doesn't pass.
 */
export async function unpackArchive(file: string, folder: string): Promise<number> {
  await mkdir(folder, { recursive: true, mode: 0o700 });
  // Some tars take `C:` for the name of another computer.
  const { code, output } = await runProgram('tar', ['-xzf', relative(folder, file)], {
    cwd: folder,
    keep: 300,
  });
  const entries = code === 0 ? await readdir(folder, { recursive: true, withFileTypes: true }) : undefined;
  if (entries?.every((entry) => entry.isFile() || entry.isDirectory())) {
    return entries.filter((entry) => entry.isFile()).length;
  }
  await rm(folder, { recursive: true, force: true });
  throw new Refusal(400, {
    zh: `上传的压缩包解不开 ${output}`.trim(),
    en: `The uploaded archive can't be unpacked ${output}`.trim(),
    id: `Arsip yang diunggah tidak bisa dibuka ${output}`.trim(),
  });
}
