import { holdsVariables } from '../../common/files/names/variable-files.ts';
import { isChatDocument } from '../agent/conversation/chat-documents.ts';
import type { ProjectFile } from './collect-files.ts';
import { indexReferences } from './size/references.ts';

/** The agent writes there what is for the person alone. */
const ownDocument = /^docs\/.*\.(docx|pdf|pptx|xlsx)$/i;

/** Of a static site, whose visitors can read all that is uploaded: no keys, no talk, and no document that no page names. */
export async function publicFiles(files: readonly ProjectFile[]): Promise<ProjectFile[]> {
  const open = files.filter(({ path }) => !holdsVariables(path) && !isChatDocument(path));
  if (!open.some(({ path }) => ownDocument.test(path))) return open;
  const usageOf = await indexReferences(open);
  return open.filter(({ path }) => !ownDocument.test(path) || usageOf(path));
}
