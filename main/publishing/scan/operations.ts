import { publish } from '../../../shared/bridge/areas/release/publish.ts';
import type { Model } from '../../models/model.ts';
import type { RegisterHandler } from '../../operations/registry.ts';
import { draftLanguage } from '../drafts/draft-language.ts';

export interface FolderScanOperations {
  handle: RegisterHandler;
  auxModel(): Promise<Model>;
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
