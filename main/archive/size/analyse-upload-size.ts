import { promisify } from 'node:util';
import { deflateRaw } from 'node:zlib';
import { inParallel } from '../../../common/waiting/in-parallel.ts';
import type { OversizeReport } from '../../../shared/records/publishing/publishing.ts';
import { type ProjectFile, sizeOf } from '../collect-files.ts';
import { readIgnoreLines } from '../ignore-lines.ts';
import { isCompressed } from './file-kinds.ts';
import { oversizeItems, planOversizeExclusions, totalOf } from './oversize-items.ts';
import { indexReferences } from './references.ts';

/** What takes the room in an upload, and what of it no code refers to. */
export async function analyseUploadSize(
  dir: string,
  uploaded: readonly ProjectFile[],
  limit: number,
): Promise<OversizeReport> {
  const files = uploaded.filter(({ path }) => !path.startsWith('.velmora/'));
  const sized = files.map((file) => ({ ...file, bytes: sizeOf(file) }));
  const compressible = sized.filter(({ path, content }) => content.length >= 4096 && !isCompressed(path));
  const [findUsage, excluded] = await Promise.all([
    indexReferences(files),
    readIgnoreLines(dir),
    inParallel(compressible, 4, async (file) => {
      file.bytes = (await promisify(deflateRaw)(file.content, { level: 1 }).catch(() => file.content)).length;
    }),
  ]);
  const bytes = totalOf(sized);
  const items = oversizeItems(sized, findUsage);
  return { bytes, limit, items, suggested: planOversizeExclusions(items, bytes, limit), excluded };
}
