import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { ToolSet } from 'ai';
import { parseEnv } from '../../../common/env-text.ts';
import { safeJson } from '../models/tool-guards.ts';
import { wrapTools } from './wrap-tools.ts';

const mask = '[hidden by Tova]';
const secretName = /KEY|TOKEN|SECRET|PASSW/;
/** A shorter value may be an ordinary word of the code, so it is hidden only in its own line. */
const UNMISTAKABLE_CHARS = 16;
const savingTools = new Set(['write_file', 'write_files', 'edit_file']);

/** The person is promised that a key never reaches the model, yet a search for its name finds it in `.env.local`. */
export function hideSecrets(tools: ToolSet, projectDir: string): ToolSet {
  return wrapTools(tools, async ({ name, input, run }) => {
    if (savingTools.has(name) && safeJson(input).includes(mask)) {
      throw new Error(`${mask} stands for a secret and would replace it: edit only the lines without one`);
    }
    const output = await run();
    return typeof output === 'string' ? withoutSecrets(output, await envText(projectDir)) : output;
  });
}

async function envText(projectDir: string): Promise<string> {
  const texts = ['.env.local', 'server/.env.local'].map((path) =>
    readFile(join(projectDir, path), 'utf8').catch(() => ''),
  );
  return (await Promise.all(texts)).join('\n');
}

function withoutSecrets(output: string, env: string): string {
  let text = output;
  // The longest first: one may begin with another.
  for (const line of env.split('\n').sort((a, b) => b.length - a.length)) {
    const [[name, value] = ['', '']] = parseEnv(line);
    if (!value || !secretName.test(name)) continue;
    text = text.replaceAll(line.trim(), `${name}=${mask}`);
    if (value.length >= UNMISTAKABLE_CHARS) text = text.replaceAll(value, mask);
  }
  return text;
}
