import { fieldOf } from '../../../shared/as-object.ts';
import type { PublishPlatform } from '../../../shared/records/product-code.ts';
import type { CheckItem } from '../../../shared/records/publishing/publish-board.ts';
import { defaultIconDigests, readLaunchFiles } from '../../files/launch-files.ts';
import { publishText } from '../errors.ts';

/** A finding for each store while the app wears the template's icon. */
export async function defaultIconItems(
  dir: string,
  targets: readonly PublishPlatform[],
  templateRoot: string,
): Promise<CheckItem[]> {
  const defaults = await defaultIconDigests(templateRoot);
  const icon = fieldOf(fieldOf((await readLaunchFiles(dir, [], defaults)).appJson, 'expo'), 'icon');
  if (typeof icon !== 'string') return [];
  const path = icon.replace(/^\.\//, '');
  if (!(await readLaunchFiles(dir, [path], defaults)).images[path]?.isDefault) return [];
  return targets
    .filter((target) => target !== 'web')
    .map((target) => ({
      id: 'tova.defaultIcon',
      target,
      severity: 'warn',
      status: 'fail',
      title: publishText('pubb.defIcon.title'),
      detail: publishText('pubb.defIcon.detail'),
      fix: { files: [path], howTo: publishText('pubb.defIcon.fix'), aiFixable: true },
    }));
}
