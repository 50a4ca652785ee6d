import { holdsVariables } from '../../../common/files/names/variable-files.ts';
import { isWorkingFile } from '../files/working-files.ts';
import { openRepo } from '../repository.ts';
import { signed } from './locks.ts';

/**
 * A file that was saved before a rule began to ignore it still belongs to the product. Unless it is saved here too,
 * the next upload lacks it, and the computer that it came from takes it for deleted.
 */
export async function trackIgnored(
  dir: string,
  paths: readonly string[],
  hasArrived: (path: string) => boolean = () => true,
): Promise<void> {
  const repo = await openRepo(dir);
  const index = repo.index();
  const hidden = paths.filter(
    (path) => !index.getByPath(path) && repo.isPathIgnored(path) && !holdsVariables(path),
  );
  const arrived = hidden.filter((path) => isWorkingFile(dir, path) && hasArrived(path));
  if (arrived.length === 0) return;
  for (const path of arrived) index.addPath(path);
  signed(repo, () => index.write());
}
