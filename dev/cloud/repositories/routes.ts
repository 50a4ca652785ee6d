import { randomInt } from 'node:crypto';
import { join } from 'node:path';
import { errorCode } from '../../../common/files/writing/replace-file.ts';
import { makeQueue } from '../../../common/waiting/queue.ts';
import type { GitHost } from '../../git-host/host.ts';
import type { StoredApp } from '../apps.ts';
import type { Cloud } from '../cloud.ts';
import { Refusal, Reply, type Routes, type Said, textOf } from '../http/router.ts';
import type { Shape } from '../http/shape.ts';

export interface RepositoryOptions {
  /** One that runs already; else the cloud starts its own when a repository is first needed. */
  gitHost?: GitHost;
  /** Its own has started: whoever wants to reach it must trust this. */
  onGitCertificate?(certificate: string): void;
}

interface Hosted {
  /** `owner/name`. */
  name: string;
  collaborators: string[];
}

const shape: Shape = { port: 'number', byApp: { '*': { name: 'string', collaborators: ['string'] } } };
const tokenMs = 60 * 60_000;

/** No runner of a git host can reach this computer, so none can publish here. */
const publishScript = `console.error('A cloud on a personal computer takes no publishing from a repository.');
process.exit(1);
`;

/** The private repositories that the cloud keeps for products, and the switch for publishing on push. */
export function repositoryRoutes(cloud: Cloud, options: RepositoryOptions): Routes {
  // Projects remember the address, so the port stays; it lies below those that the system hands out.
  const empty = { port: randomInt(20_000, 32_000), byApp: {} };
  const kept = cloud.keep<{ port: number; byApp: Record<string, Hosted> }>('repositories', empty, shape);
  const inTurn = makeQueue();
  let running = options.gitHost;

  async function startHost(): Promise<GitHost> {
    const { startGitHost } = await import('../../git-host/host.ts');
    const host = await startGitHost({
      folder: join(cloud.folder, 'git'),
      port: kept.value.port,
      now: cloud.now,
    });
    options.onGitCertificate?.(host.certificate);
    return host;
  }

  async function create(host: GitHost, { app }: StoredApp): Promise<Hosted> {
    const hosted = { name: freeName(host, `tova-hosted/${app.slug}`), collaborators: [] };
    await host.repositories.create(hosted.name).catch((error: unknown) => {
      throw errorCode(error) === 'ENOENT' ? new Refusal(400, texts.noGit) : error;
    });
    kept.change(({ byApp }) => Object.assign(byApp, { [app.id]: hosted }));
    return hosted;
  }

  function grant(host: GitHost, { name }: Hosted) {
    const expiresAt = cloud.now() + tokenMs;
    const token = host.repositories.grant({ scope: name, expiresAt });
    return { token, expires_at: new Date(expiresAt).toISOString() };
  }

  function invite(hosted: Hosted, user: string) {
    const invited = !hosted.collaborators.includes(user.toLowerCase());
    if (invited) kept.change(() => hosted.collaborators.push(user.toLowerCase()));
    return { invited };
  }

  async function transfer(host: GitHost, { app }: StoredApp, { name }: Hosted, user: string) {
    const repo = freeName(host, name.replace(/^[^/]+/, user));
    await host.repositories.move(name, repo);
    kept.change(({ byApp }) => delete byApp[app.id]);
    return { url: host.addressOf(repo), repo };
  }

  async function act({ action, username }: Record<string, unknown>, stored: StoredApp) {
    running ??= await startHost();
    const host = running;
    const known = kept.value.byApp[stored.app.id];
    const found = known && host.repositories.has(known.name) ? known : undefined;
    if (action === 'ensure') {
      const hosted = found ?? (await create(host, stored));
      return { url: host.addressOf(hosted.name), repo: hosted.name, ...grant(host, hosted) };
    }
    if (!found) throw new Refusal(409, texts.gone);
    if (action === 'token') return grant(host, found);
    if (action === 'invite') return invite(found, userOf(username));
    if (action === 'transfer') return transfer(host, stored, found, userOf(username));
    throw new Refusal(400, 'No such action on a repository');
  }

  return {
    'POST /api/apps/:appId/repo': cloud.apps.owned(({ body }, stored) => inTurn(() => act(body, stored))),
    'PUT /api/apps/:appId/git': cloud.apps.owned(({ body }, stored) => {
      const git_repo = textOf(body.repo) || undefined;
      cloud.apps.change(stored, { git_repo, git_auto_publish: !!git_repo && body.auto_publish === true });
    }),
    'GET /ci/publish.mjs': () => new Reply(200, { 'content-type': 'text/javascript' }, publishScript),
  };
}

function freeName({ repositories }: GitHost, wanted: string): string {
  let name = wanted;
  for (let n = 2; repositories.has(name); n++) name = `${wanted}-${n}`;
  return name;
}

function userOf(value: unknown): string {
  const user = textOf(value);
  if (!/^[a-z\d][a-z\d-]{0,38}$/i.test(user)) throw new Refusal(400, texts.user);
  return user;
}

const texts = {
  gone: {
    zh: '云端已经没有这个产品的仓库了',
    en: 'The cloud no longer has a repository for this product',
    id: 'Cloud tidak lagi punya repositori untuk produk ini',
  },
  user: {
    zh: 'GitHub 用户名只有字母、数字和短横线',
    en: 'A GitHub user name holds only letters, digits and hyphens',
    id: 'Nama pengguna GitHub hanya berisi huruf, angka, dan tanda hubung',
  },
  noGit: {
    zh: '本机云端要靠 git 程序保管仓库，请先安装 git',
    en: 'The local cloud needs the git program to keep repositories. Install git first',
    id: 'Cloud lokal butuh program git untuk menyimpan repositori. Pasang git dulu',
  },
} satisfies Record<string, Said>;
