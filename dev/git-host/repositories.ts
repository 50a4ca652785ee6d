import { execFile } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import { existsSync, globSync, statSync } from 'node:fs';
import { mkdir, rename, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { promisify } from 'node:util';

/** What a token is good for: all of one owner's repositories, or a single one. */
export interface Grant {
  /** `owner` or `owner/name`. */
  scope: string;
  readOnly?: boolean;
  expiresAt?: number;
}

/** As git itself marks a repository that everybody may read. */
const publicMark = 'git-daemon-export-ok';

const isRepositoryName = (name: string): boolean => /^\w[\w-]*\/\w[\w.-]*$/.test(name);

/** The person's own git settings are nothing to a server. */
export const serverEnv = (folder: string): NodeJS.ProcessEnv => ({
  PATH: process.env.PATH,
  SystemRoot: process.env.SystemRoot,
  HOME: folder,
  GIT_CONFIG_NOSYSTEM: '1',
});

/** Bare repositories in a folder, each named `owner/name`, and the tokens for them. Tokens end with the process. */
export class HostedRepositories {
  readonly folder: string;
  readonly #grants = new Map<string, Grant>();
  readonly #now: () => number;

  constructor(folder: string, now: () => number) {
    this.folder = folder;
    this.#now = now;
  }

  pathOf(name: string): string {
    if (!isRepositoryName(name)) throw new Error(`${name} is no name for a repository`);
    return join(this.folder, `${name}.git`);
  }

  has(name: string): boolean {
    return isRepositoryName(name) && existsSync(join(this.pathOf(name), 'HEAD'));
  }

  isPublic(name: string): boolean {
    return this.has(name) && existsSync(join(this.pathOf(name), publicMark));
  }

  ofOwner(owner: string): string[] {
    return globSync('*.git', { cwd: join(this.folder, owner) }).map(
      (name) => `${owner}/${name.slice(0, -4)}`,
    );
  }

  pushedAt(name: string): Date {
    return statSync(join(this.pathOf(name), 'refs', 'heads')).mtime;
  }

  async create(name: string, { open = false } = {}): Promise<void> {
    const path = this.pathOf(name);
    await mkdir(path, { recursive: true, mode: 0o700 });
    const args = ['init', '--quiet', '--bare', '--initial-branch=main', path];
    await promisify(execFile)('git', args, { env: serverEnv(this.folder) });
    if (open) await writeFile(join(path, publicMark), '');
  }

  /** The tokens for it end. */
  async move(name: string, to: string): Promise<void> {
    await mkdir(dirname(this.pathOf(to)), { recursive: true, mode: 0o700 });
    await rename(this.pathOf(name), this.pathOf(to));
    this.revoke(name);
  }

  grant(grant: Grant): string {
    const token = `tok_${randomBytes(24).toString('base64url')}`;
    this.#grants.set(token, grant);
    return token;
  }

  revoke(scope: string): void {
    for (const [token, grant] of this.#grants) if (grant.scope === scope) this.#grants.delete(token);
  }

  grantOf(token: string): Grant | undefined {
    const grant = this.#grants.get(token);
    return grant && (grant.expiresAt ?? Number.POSITIVE_INFINITY) > this.#now() ? grant : undefined;
  }
}
