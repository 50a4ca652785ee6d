import { spawn } from 'node:child_process';
import { getCompileCacheDir } from 'node:module';
import { dirname, join } from 'node:path';
import { createInterface } from 'node:readline';
import { after } from '../common/sleep.ts';
import { defaultCloudUrl, localCloudPort } from '../shared/cloud-address.ts';

/**
 * Starts the cloud of this computer and answers its address. It ends with this process, however that ends.
 * The usual port may already have one, which then serves us too.
 */
export async function startLocalCloud({
  stateFolder,
  anyPort,
}: {
  stateFolder: string;
  anyPort: boolean;
}): Promise<string> {
  if (!anyPort && (await isAnswering(defaultCloudUrl))) return defaultCloudUrl;
  const port = anyPort ? 0 : localCloudPort;
  const program = join(import.meta.dirname, '..', 'dev', 'cloud', 'main.ts');
  const compiled = getCompileCacheDir();
  const child = spawn(process.execPath, [program, '--state', stateFolder, '--port', String(port)], {
    stdio: ['pipe', 'pipe', 'inherit'],
    env: { ...process.env, ...(compiled && { NODE_COMPILE_CACHE: dirname(compiled) }) },
  });
  return new Promise((resolve, reject) => {
    const stop = after(20_000, () => reject(new Error('The local cloud does not answer')));
    child.once('error', reject);
    child.once('exit', (code) => reject(new Error(`The local cloud ended with code ${code}`)));
    createInterface(child.stdout).on('line', (line) => {
      console.log(line);
      const url = /^\[cloud\] (http:\/\/\S+)$/.exec(line)?.[1];
      if (!url) return;
      stop();
      resolve(url);
    });
  });
}

const isAnswering = (url: string) =>
  fetch(`${url}/api/desktop/min-version`, { signal: AbortSignal.timeout(500) }).then(
    (answer) => answer.ok,
    () => false,
  );
