import { absorbPulledFiles } from '../pull-marker.ts';
import { headOid, shouldHaveVersions } from '../repository.ts';
import { uncommittedFiles } from './changes.ts';
import { saveAll } from './snapshot.ts';

export interface OutsideEdits {
  files: string[];
  sha: string;
  /** The earlier versions were destroyed and lie here: what has changed since can't be told. */
  destroyedAt?: string;
}

/** Records what was changed outside Tova, so that the next work starts from a clean state. */
export async function recordOutsideEdits(dir: string): Promise<OutsideEdits | null> {
  if (!shouldHaveVersions(dir)) return null;
  await absorbPulledFiles(dir);
  const files = await uncommittedFiles(dir);
  if (files.length === 0) return null;
  const before = await headOid(dir);
  const sha = await saveAll(dir, `external: ${files.length} file(s) changed outside tova`);
  return sha === before ? null : { files, sha };
}
