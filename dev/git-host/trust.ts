import { mkdirSync, renameSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { getCACertificates, setDefaultCACertificates } from 'node:tls';

let usual: string[] | undefined;

/**
 * This process and its git transfers trust the host besides all they trusted before; no other program that it starts
 * does, and nothing is entered into the system's list. `file` takes the certificates.
 */
export function trustGitHost(certificate: string, file: string): void {
  usual ??= [...new Set([...getCACertificates('default'), ...getCACertificates('system')])];
  const all = [...usual, certificate];
  setDefaultCACertificates(all);
  mkdirSync(dirname(file), { recursive: true, mode: 0o700 });
  writeFileSync(`${file}.new`, all.join('\n'));
  renameSync(`${file}.new`, file);
  process.env.TOVA_GIT_CA_FILE = file;
}
