import type { House } from '../../shell.ts';
import type { Agent } from './agent.ts';

/** The agent reads, makes and changes documents. None of it is loaded before the first turn. */
export function offerDocumentTools({ application, windows }: House, { hub }: Agent): void {
  const { desktop, downloads } = application.folders;
  hub.hooks.docTools = async (project, { attachments, attachedAs, onFile }) => {
    const { createDocTools } = await import('../../../documents/tools/doc-tools.ts');
    return createDocTools({
      root: project.dir,
      windows,
      attachments: () => attachments,
      attachedAs,
      onFile,
      userDirs: { desktop, downloads },
    });
  };
  hub.hooks.slideText = async (file, signal) => {
    const { extractText } = await import('../../../documents/text/office-text.ts');
    return (await extractText(file, signal)).text;
  };
}
