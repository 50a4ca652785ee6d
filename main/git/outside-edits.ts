import { listUncommittedFiles } from './changes.ts';
import { absorbPulledFiles } from './pull-marker.ts';
import { headOid } from './repository.ts';
import { commitAll } from './snapshot.ts';

export interface OutsideEdits {
  files: string[];
  sha: string;
}

/** Records what was changed outside Tova, so that the next work starts from a clean state. */
export async function recordOutsideEdits(dir: string): Promise<OutsideEdits | null> {
  await absorbPulledFiles(dir);
  const files = await listUncommittedFiles(dir);
  if (files.length === 0) return null;
  const before = await headOid(dir);
  const sha = await commitAll(dir, `external: ${files.length} file(s) changed outside tova`);
  return sha === null || sha === before ? null : { files, sha };
}
