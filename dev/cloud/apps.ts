import { randomBytes, randomUUID } from 'node:crypto';
import type { CloudPublishSource } from '../../shared/records/product-code.ts';
import type { WebFormat } from '../../shared/records/project.ts';
import type { CloudApp } from '../../shared/records/publishing/cloud-app.ts';
import type { Accounts, User } from './accounts/accounts.ts';
import type { CloudGround } from './ground.ts';
import { type Call, type Handler, notFound, Refusal, type Routes, type Said, textOf } from './http/router.ts';
import type { Shape } from './http/shape.ts';
import type { Kept } from './kept.ts';
import type { Uploads } from './uploads/uploads.ts';

/** An app with what the cloud alone knows of it. */
export interface StoredApp {
  owner: string;
  app: CloudApp;
  env: Record<string, { value: string; managed: boolean; updated_at: string }>;
}

const shape: Shape = {
  apps: [
    {
      owner: 'string',
      app: { id: 'string', name: 'string', slug: 'string' },
      env: { '*': { value: 'string' } },
    },
  ],
};

/** The cloud's records of products. */
export class Apps {
  readonly #kept: Kept<{ apps: StoredApp[] }>;
  readonly #accounts: Accounts;
  readonly #details: ((stored: StoredApp, user: User) => object)[] = [];
  readonly #removals: ((stored: StoredApp) => unknown)[] = [];
  #isEditor: (stored: StoredApp, user: User) => boolean = () => false;

  constructor(cloud: Pick<CloudGround, 'keep'>, accounts: Accounts) {
    this.#kept = cloud.keep('apps', { apps: [] }, shape);
    this.#accounts = accounts;
  }

  /** The newest first. */
  ofUser(user: User): StoredApp[] {
    return this.#kept.value.apps.filter((stored) => stored.owner === user.id).reverse();
  }

  ofProject(user: User, projectId: string): CloudApp | undefined {
    return this.ofUser(user).find((stored) => stored.app.local_project_id === projectId)?.app;
  }

  withSlug(slug: string): StoredApp | undefined {
    return this.#kept.value.apps.find((stored) => stored.app.slug === slug);
  }

  inAppStore(): StoredApp[] {
    return this.#kept.value.apps.filter((stored) => stored.app.asc_app_id);
  }

  withAscAppId(ascAppId: string): StoredApp | undefined {
    return this.#kept.value.apps.find((stored) => stored.app.asc_app_id === ascAppId);
  }

  find(appId: string): StoredApp | undefined {
    return this.#kept.value.apps.find((stored) => stored.app.id === appId);
  }

  slugTaken(slug: string): boolean {
    return this.withSlug(slug) !== undefined;
  }

  add(stored: StoredApp) {
    this.#kept.change(({ apps }) => apps.push(stored));
  }

  async remove(stored: StoredApp) {
    this.#kept.change((kept) => {
      kept.apps = kept.apps.filter((one) => one !== stored);
    });
    await Promise.all(this.#removals.map((clear) => clear(stored)));
  }

  /** Other areas clear away what they keep for a deleted app. */
  onRemove(clear: (stored: StoredApp) => unknown) {
    this.#removals.push(clear);
  }

  change(stored: StoredApp, fields: Partial<CloudApp>) {
    this.#kept.change(() => Object.assign(stored.app, fields));
  }

  changeEnv(stored: StoredApp, edit: (env: StoredApp['env']) => void) {
    this.#kept.change(() => edit(stored.env));
  }

  /** Wraps a handler of `/api/apps/:appId/…`: only the owner's requests reach it. */
  owned = (handler: (call: Call, stored: StoredApp, user: User) => unknown): Handler =>
    this.#accounts.signedIn((call, user) => {
      const stored = this.#kept.value.apps.find((one) => one.app.id === call.params.appId);
      if (stored?.owner === user.id) return handler(call, stored, user);
      // Those who share the project see that the app is there.
      throw stored && this.#isEditor(stored, user) ? new Refusal(404, texts.ownerOnly) : notFound();
    });

  /** Like `owned`, but those with whom the owner shares the app's project get through too. */
  shared = (handler: (call: Call, stored: StoredApp, user: User) => unknown): Handler =>
    this.#accounts.signedIn((call, user) => {
      const stored = this.#kept.value.apps.find((one) => one.app.id === call.params.appId);
      if (!stored || !(stored.owner === user.id || this.#isEditor(stored, user))) throw notFound();
      return handler(call, stored, user);
    });

  /** Sharing says who besides the owner works on an app. */
  admitEditors(isEditor: (stored: StoredApp, user: User) => boolean) {
    this.#isEditor = isEditor;
  }

  /** Other areas add what they know, such as deployments, to the answer about one app. */
  addDetail(detail: (stored: StoredApp, user: User) => object) {
    this.#details.push(detail);
  }

  detailOf(stored: StoredApp, user: User): object {
    return Object.assign({}, ...this.#details.map((detail) => detail(stored, user)));
  }
}

const modes = ['web', 'app', 'game'] as const;
const clientPrefixes = ['NEXT_PUBLIC_', 'EXPO_PUBLIC_', 'VITE_'];

export function apps(cloud: CloudGround & { accounts: Accounts; apps: Apps; uploads: Uploads }): Routes {
  const { accounts, apps: all } = cloud;
  const time = () => new Date(cloud.now()).toISOString();

  return {
    'GET /api/apps': accounts.signedIn((_call, user) => ({
      apps: all.ofUser(user).map((stored) => stored.app),
    })),
    'POST /api/apps': accounts.signedIn(({ body }, user) => {
      const { maxApps } = cloud.settings;
      if (maxApps !== null && all.ofUser(user).length >= maxApps) throw new Refusal(403, texts.full(maxApps));
      const name = nameOf(body.name);
      const mode = modes.find((one) => one === body.mode);
      if (!mode) throw new Refusal(400, texts.mode);
      const app: CloudApp = {
        id: randomUUID(),
        name,
        slug: freeSlug(textOf(body.slug) || name, body.slug_auto === true || !body.slug, (slug) =>
          all.slugTaken(slug),
        ),
        mode,
        targets: Array.isArray(body.targets) ? (body.targets.map(String) as WebFormat[]) : [],
        local_project_id: textOf(body.local_project_id) || undefined,
        status: 'draft',
        stage: 'draft',
        custom_domain_ready: false,
        framework: textOf(body.framework) || undefined,
        root_directory: textOf(body.root_directory) || undefined,
        git_auto_publish: false,
      };
      all.add({ owner: user.id, app, env: {} });
      return { app };
    }),
    'GET /api/apps/:appId': all.shared((_call, stored, user) => ({
      app: stored.app,
      env: Object.entries(stored.env).map(([key, { managed, updated_at }]) => ({
        key,
        scope: clientPrefixes.some((prefix) => key.startsWith(prefix)) ? 'client' : 'server',
        managed,
        updated_at,
      })),
      ...all.detailOf(stored, user),
    })),
    'PATCH /api/apps/:appId': all.owned(({ body }, stored) => {
      const fields: Partial<CloudApp> = {};
      if ('name' in body) fields.name = nameOf(body.name);
      if ('framework' in body) fields.framework = textOf(body.framework) || undefined;
      if ('root_directory' in body) fields.root_directory = textOf(body.root_directory) || undefined;
      if ('publish_source' in body)
        fields.publish_source = (body.publish_source as CloudPublishSource | null) ?? undefined;
      all.change(stored, fields);
      return { app: stored.app };
    }),
    'DELETE /api/apps/:appId': all.owned((_call, stored) => all.remove(stored)),
    'POST /api/apps/:appId/uploads': all.shared((_call, { app }) => ({ upload: cloud.uploads.open(app.id) })),
    'PUT /api/apps/:appId/env': all.owned(({ body }, stored) => {
      const vars = Object.entries((body.vars as Record<string, unknown>) ?? {});
      const wrong = vars.find(([key]) => !/^(?!__proto__$)[A-Za-z_]\w*$/.test(key));
      if (wrong) throw new Refusal(400, texts.variable);
      if (vars.some(([key]) => stored.env[key]?.managed)) throw new Refusal(409, texts.managed);
      all.changeEnv(stored, (env) => {
        for (const [key, value] of vars)
          env[key] = { value: String(value), managed: false, updated_at: time() };
      });
    }),
    'DELETE /api/apps/:appId/env': all.owned(({ body }, stored) => {
      const key = textOf(body.key);
      if (!Object.hasOwn(stored.env, key)) throw notFound();
      if (stored.env[key]?.managed) throw new Refusal(409, texts.managed);
      all.changeEnv(stored, (env) => delete env[key]);
    }),
    'POST /api/apps/:appId/env/values': all.shared((_call, stored) => ({
      values: Object.fromEntries(Object.entries(stored.env).map(([key, { value }]) => [key, value])),
    })),
    // Nothing published here has visitors that the cloud could count.
    'GET /api/apps/:appId/analytics': all.owned(() => ({
      visitors: 0,
      sessions: 0,
      pageviews: 0,
      new_visitors: 0,
      leads: 0,
      purchases: 0,
      platforms: [],
      countries: [],
    })),
  };
}

function nameOf(value: unknown): string {
  const name = textOf(value);
  if (!name || [...name].length > 80) throw new Refusal(400, texts.name);
  return name;
}

/** A short name for addresses: what was asked for, or the nearest free one when the cloud may choose. */
function freeSlug(wanted: string, mayChange: boolean, isTaken: (slug: string) => boolean): string {
  const cleaned = wanted
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .slice(0, 40)
    .replace(/^-+|-+$/g, '');
  const slug = cleaned || `app-${randomBytes(3).toString('hex')}`;
  if (!isTaken(slug)) return slug;
  if (!mayChange) throw new Refusal(409, texts.slug);
  for (let number = 2; ; number += 1) {
    if (!isTaken(`${slug}-${number}`)) return `${slug}-${number}`;
  }
}

const texts = {
  full: (most: number): Said => ({
    zh: `当前方案最多 ${most} 个 App。先从云端删除一个不再需要的产品，再试一次`,
    en: `Your plan allows at most ${most} apps. Delete a product that you no longer need from the cloud, then try again`,
    id: `Paketmu maksimal ${most} app. Hapus produk yang tidak diperlukan lagi dari cloud, lalu coba lagi`,
  }),
  name: {
    zh: '给产品起个名字，最多 80 个字',
    en: 'Give the product a name of up to 80 characters',
    id: 'Beri produk nama, paling panjang 80 karakter',
  },
  mode: {
    zh: '不认识这种产品类型',
    en: "This kind of product isn't known",
    id: 'Jenis produk ini tidak dikenal',
  },
  slug: {
    zh: '这个地址已经有人用了，换一个',
    en: 'This address is taken. Choose another one',
    id: 'Alamat ini sudah dipakai. Pilih yang lain',
  },
  variable: {
    zh: '变量名只能用字母、数字和下划线，不能以数字开头',
    en: "A variable's name holds letters, digits and underscores, and begins with no digit",
    id: 'Nama variabel berisi huruf, angka dan garis bawah, dan tidak diawali angka',
  },
  managed: {
    zh: '这个变量由云端管理，不能改也不能删',
    en: "The cloud looks after this variable. It can't be changed or deleted",
    id: 'Variabel ini dikelola cloud. Tidak bisa diubah atau dihapus',
  },
  ownerOnly: {
    zh: '这一步只有项目主人能做',
    en: "Only the project's owner can do this",
    id: 'Hanya pemilik proyek yang bisa melakukan ini',
  },
};
