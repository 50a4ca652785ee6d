import { readFile, writeFile } from 'node:fs/promises';

const isDeveloperId = (text: string) => /^\d{6,25}$/.test(text);

/** The developer account of last time. It only saves a choice, so a file that fails is no error. */
export const developerIdMemo = (file: string) => ({
  async get(): Promise<string | undefined> {
    const id = (await readFile(file, 'utf8').catch(() => '')).trim();
    return isDeveloperId(id) ? id : undefined;
  },
  async set(id: string): Promise<void> {
    if (isDeveloperId(id)) await writeFile(file, id).catch(() => {});
  },
});
