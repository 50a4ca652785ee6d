import { homedir } from 'node:os';
import { join } from 'node:path';
import { replaceFile } from '../../../common/files/writing/replace-file.ts';

/** With a model key of one's own no account is asked for. This one is never used. */
export async function homeWithModelKey(home: string): Promise<NodeJS.ProcessEnv> {
  await replaceFile(join(home, '.config/velmora-local/deepseek.env'), 'DEEPSEEK_API_KEY=unused\n');
  return { HOME: home, XAUTHORITY: process.env.XAUTHORITY ?? join(homedir(), '.Xauthority') };
}
