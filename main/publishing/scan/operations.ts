import { publish } from '../../../shared/bridge/publish.ts';
import type { Model } from '../../agent/models/model.ts';
import type { RegisterHandler } from '../../operations/registry.ts';
import { currentLocale } from '../../settings/language.ts';

export interface FolderScanOperations {
  handle: RegisterHandler;
  auxModel(): Promise<Model>;
  /** Where a staged copy lies. */
  stagedFolder?(token: string): string | undefined;
}

const scanLanguages = { zh: 'zh-CN', en: 'en-US', id: 'id' };

export function registerFolderScan({ handle, auxModel, stagedFolder }: FolderScanOperations): void {
  handle(publish.folderScan, async (_page, location) => {
    const { scanFolder } = await import('./scan-folder.ts');
    const folder = 'token' in location ? stagedFolder?.(location.token) : location.path;
    return scanFolder(folder, auxModel, scanLanguages[currentLocale()]);
  });
}
