import { mkdirSync, renameSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { getCACertificates, setDefaultCACertificates } from 'node:tls';

let usual: string[] | undefined;

/**
 * This process, and the git library in those it starts, trust the host besides all they trusted before. Nothing is
 * entered into the system's list. `file` takes the certificates.
 */
export function trustGitHost(certificate: string, file: string): void {
  usual ??= [...new Set([...getCACertificates('default'), ...getCACertificates('system')])];
  const all = [...usual, certificate];
  setDefaultCACertificates(all);
  mkdirSync(dirname(file), { recursive: true, mode: 0o700 });
  writeFileSync(`${file}.new`, all.join('\n'));
  renameSync(`${file}.new`, file);
  process.env.SSL_CERT_FILE = file;
}
