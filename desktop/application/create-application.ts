import type { Application, ApplicationOptions } from '../application.ts';
import { applicationBundle, moveToApplicationsFolder } from './applications-folder.ts';
import { findFolders } from './folders.ts';
import { makeLanguages } from './languages.ts';
import { makeQuit } from './quit.ts';
import { claimInstance } from './single-instance.ts';
import { registerScheme } from './url-scheme.ts';

export function createApplication({ name, version, packaged, userData }: ApplicationOptions): Application {
  const folders = findFolders({ name, packaged, userData });
  const { onQuit, quit } = makeQuit();
  const bundle = packaged ? applicationBundle(folders.program) : undefined;
  return {
    name,
    version,
    packaged,
    folders,
    languages: makeLanguages(),
    claim: (onSecondStart) => claimInstance({ name, userData: folders.userData, onSecondStart }),
    registerScheme: (scheme, command) =>
      registerScheme({ name, scheme, command }).catch((error: unknown) =>
        console.warn(`[links] ${scheme}:// can't be registered:`, error),
      ),
    onQuit,
    quit,
    inApplicationsFolder: !bundle || bundle.inApplicationsFolder,
    moveToApplicationsFolder: async () => {
      if (!bundle || bundle.inApplicationsFolder) return false;
      await moveToApplicationsFolder(bundle.path);
      quit();
      return true;
    },
  };
}
