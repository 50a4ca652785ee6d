import { publish } from '../../../shared/bridge/areas/release/publish.ts';
import { draftLanguage } from '../drafts/draft-language.ts';
import type { PublishContext } from '../publish-context.ts';

interface FolderScanOperations extends Pick<PublishContext, 'handle' | 'auxModel'> {
  /** Where a staged copy lies. */
  stagedFolder(token: string): string | undefined;
}

export function registerFolderScan({ handle, auxModel, stagedFolder }: FolderScanOperations): void {
  handle(publish.folderScan, async (_page, location) => {
    const { scanFolder } = await import('./scan-folder.ts');
    const folder = 'token' in location ? stagedFolder(location.token) : location.path;
    return scanFolder(folder, auxModel, draftLanguage());
  });
}
