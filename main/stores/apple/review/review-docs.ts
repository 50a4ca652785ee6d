import { readFile } from 'node:fs/promises';
import { pathInside } from '../../../../common/files/path-inside.ts';
import { cutText } from '../../../../shared/text/cut-text.ts';

/** The answer to Apple and the script of the video, as the agent wrote them. */
export async function readReviewDocs(projectDir: string) {
  const read = async (path: string) => {
    const file = await pathInside(projectDir, path);
    return file ? cutText(await readFile(file, 'utf8'), 20_000) : null;
  };
  return {
    reply: await read('docs/ios-review-reply.md').catch(() => null),
    script: await read('docs/ios-review-recording-script.md').catch(() => null),
  };
}
