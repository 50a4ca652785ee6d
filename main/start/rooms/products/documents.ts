import type { ChatHooks } from '../../../agent/chat/hooks.ts';
import type { House } from '../../shell.ts';

/** The agent reads, makes and changes documents. None of it is loaded before the first turn. */
export function offerDocumentTools({ application, windows }: House) {
  const { desktop, downloads } = application.folders;
  const hooks = {
    async docTools(project, { attachments, attachedAs, since, onFile }) {
      const { createDocTools } = await import('../../../documents/tools/doc-tools.ts');
      return createDocTools({
        root: project.dir,
        windows,
        attachments: () => attachments,
        attachedAs,
        since,
        onFile,
        userDirs: { desktop, downloads },
      });
    },
  } satisfies ChatHooks;
  return { hooks };
}
