import { readFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { parseEnv } from '../../../common/formats/env-text.ts';

export interface LocalModelKeys {
  deepseekApiKey: string | null;
  deepseekBaseURL: string | null;
}

/** A developer's own key. The packaged application has none. */
export async function readLocalModelKeys(packaged: boolean): Promise<LocalModelKeys> {
  const file = join(homedir(), '.config/velmora-local/deepseek.env');
  const values = parseEnv(packaged ? '' : await readFile(file, 'utf8').catch(() => ''));
  return {
    deepseekApiKey: values.get('DEEPSEEK_API_KEY') || null,
    deepseekBaseURL: values.get('DEEPSEEK_BASE_URL') || null,
  };
}
