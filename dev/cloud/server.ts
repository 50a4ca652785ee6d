import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { join } from 'node:path';
import { signedPack } from '../stores/signed-pack.ts';
import { Accounts } from './accounts/accounts.ts';
import { profile } from './accounts/profile.ts';
import { signIn } from './accounts/sign-in.ts';
import { Apps, apps } from './apps.ts';
import { Releases } from './builds/releases.ts';
import { buildRoutes } from './builds/routes.ts';
import type { Cloud } from './cloud.ts';
import { controlRoutes } from './control/routes.ts';
import { Watch } from './control/watch.ts';
import { databaseRoutes } from './databases/routes.ts';
import { admit, secretAddress } from './http/access.ts';
import { acceptedLanguage, type Spoken } from './http/language.ts';
import { listen } from './http/listen.ts';
import { type Call, json, makeRouter, notFound, Refusal, Reply, type Said, written } from './http/router.ts';
import type { Shape } from './http/shape.ts';
import { Kept } from './kept.ts';
import { modelRoute } from './model/route.ts';
import { ModelScript } from './model/script.ts';
import type { ModelSource } from './model/upstream.ts';
import { pages } from './pages/pages.ts';
import { type RepositoryOptions, repositoryRoutes } from './repositories/routes.ts';
import { inspire } from './services/inspire.ts';
import { Mailbox } from './services/mailbox.ts';
import { telemetry } from './services/telemetry.ts';
import { tools } from './services/tools.ts';
import { updates } from './services/updates.ts';
import { UsageBook, usage } from './services/usage.ts';
import { type CloudSettings, defaultSettings } from './settings.ts';
import { storeRoutes } from './stores/routes.ts';
import { StoreAccounts } from './stores/store-accounts.ts';
import { syncRoutes } from './sync/routes.ts';
import { Uploads } from './uploads/uploads.ts';
import { websiteRoutes } from './websites/routes.ts';

export interface CloudOptions extends RepositoryOptions {
  /** From `secretAddress`. */
  address: string;
  stateFolder: string;
  /** A store that is filled already; else the cloud keeps one of its own. */
  packageStore?: string;
  /** Signs the store scripts; else a key that nobody knows does. */
  packSigningKey?: string;
  /** Only for tests: whoever has them reads all mail, turns every setting and speaks for the model. */
  controls: boolean;
  log?: (line: string) => void;
  /** Mail has come that no page is about to show. */
  onUnseenMail?: () => void;
  /** A real model to pass the model route on to. */
  model?: ModelSource | null;
  settings?: Partial<CloudSettings>;
}

export interface RunningCloud {
  url: string;
  close(): Promise<void>;
}

/** A cloud with its controls inside a test's own process. Port 0 takes any free one. */
export async function startCloud(
  options: Omit<CloudOptions, 'address' | 'controls'> & { port: number },
): Promise<RunningCloud> {
  const server = createServer();
  const url = secretAddress(await listen(server, options.port));
  const { answer, close } = makeCloud({ ...options, address: url, controls: true });
  server.on('request', answer);
  return {
    url,
    async close() {
      const closed = new Promise<void>((resolve) => server.close(() => resolve()));
      server.closeAllConnections();
      await closed;
      await close();
    },
  };
}

/** The small cloud of this computer: what answers a request, and what ends its work and saves its records. */
export function makeCloud(options: CloudOptions) {
  const { address, controls } = options;
  const home = new URL(address).pathname;
  const log = options.log ?? (() => {});
  const records: Pick<Kept<object>, 'saved'>[] = [];
  const saved = () => Promise.all(records.map((record) => record.saved()));
  const endings: (() => Promise<unknown>)[] = [];
  const watch = new Watch();
  const base = {
    address,
    folder: options.stateFolder,
    packageStore: options.packageStore ?? join(options.stateFolder, 'pnpm-store'),
    settings: { ...defaultSettings, ...options.settings },
    now: () => Date.now() + watch.clockShiftMs,
    log,
    keep<T extends object>(name: string, empty: T, shape: Shape) {
      const record = new Kept(options.stateFolder, name, empty, shape);
      records.push(record);
      return record;
    },
    saved,
    onClose: (end: () => Promise<unknown>) => void endings.push(end),
    model: options.model ?? null,
  };
  const mailbox = new Mailbox(base.now, log, options.onUnseenMail);
  const accounts = new Accounts({ ...base, mailbox });
  const ownApps = new Apps(base, accounts);
  const cloud: Cloud = Object.assign(base, {
    mailbox,
    accounts,
    apps: ownApps,
    uploads: new Uploads({ ...base, mailbox }),
    releases: new Releases(base),
    storeAccounts: new StoreAccounts({ ...base, mailbox, accounts }),
    usage: new UsageBook(base),
  });
  const script = new ModelScript(watch.holds);

  const findRoute = makeRouter([
    signIn(cloud),
    profile(cloud),
    usage(cloud),
    inspire(cloud),
    telemetry(cloud, { readable: controls }),
    updates(cloud),
    modelRoute(cloud, script),
    tools(cloud),
    apps(cloud),
    cloud.uploads.routes(),
    websiteRoutes(cloud),
    databaseRoutes(cloud),
    syncRoutes(cloud),
    buildRoutes(cloud, { controls }),
    storeRoutes(cloud),
    { 'GET /api/desktop/store-pack': accounts.signedIn(() => signedPack(options.packSigningKey)) },
    repositoryRoutes(cloud, options),
    pages(cloud),
    controls ? controlRoutes(cloud, watch, script) : {},
  ]);
  const close = () => Promise.allSettled(endings.map((end) => end())).then(saved);

  async function answer(request: IncomingMessage, response: ServerResponse) {
    const method = request.method ?? 'GET';
    const locale = acceptedLanguage(request.headers['accept-language']);
    try {
      const url = admit(request, address);
      const body = await readBody(request);
      const settle = controls && (await watch.arrive(request, response, url, body));
      if (settle === written) return;
      if (settle) return send(response, settle);
      const route = findRoute(method, url.pathname);
      if (!route) throw notFound();
      const call: Call = {
        home,
        path: url.pathname,
        params: route.params,
        query: url.searchParams,
        headers: request.headers,
        locale,
        body,
        request,
        response,
      };
      const result = await route.handler(call);
      await saved();
      if (result === written) return;
      send(response, result instanceof Reply ? result : json(result ?? {}));
    } catch (error) {
      if (!(error instanceof Refusal))
        log(`${method} ${request.url?.replace(home, '').split('?')[0]} failed: ${(error as Error)?.stack}`);
      if (response.headersSent) response.destroy();
      else send(response, failure(error, locale));
    }
  }

  return { answer, close };
}

const largestBody = 64 * 1024 * 1024;

/** JSON and forms are read here; everything else is left to the handler. */
async function readBody(request: IncomingMessage): Promise<Record<string, unknown>> {
  const type = request.headers['content-type'] ?? '';
  const isForm = type.startsWith('application/x-www-form-urlencoded');
  if (!isForm && !type.startsWith('application/json')) return {};
  const parts: Buffer[] = [];
  let size = 0;
  for await (const part of request) {
    size += part.length;
    if (size > largestBody) throw new Refusal(413, texts.tooLarge);
    parts.push(part);
  }
  const text = Buffer.concat(parts).toString('utf8');
  if (isForm) return Object.fromEntries(new URLSearchParams(text));
  if (!text) return {};
  let value: unknown;
  try {
    value = JSON.parse(text);
  } catch {
    throw new Refusal(400, texts.unreadable);
  }
  if (typeof value !== 'object' || value === null || Array.isArray(value)) {
    throw new Refusal(400, texts.unreadable);
  }
  return value as Record<string, unknown>;
}

function failure(error: unknown, locale: Spoken): Reply {
  if (!(error instanceof Refusal)) return json({ error: { message: texts.fault[locale] } }, 500);
  const message = error.textIn(locale);
  return json({ error: { message }, code: error.code, data: error.data }, error.status, error.headers);
}

function send(response: ServerResponse, reply: Reply) {
  response.writeHead(reply.status, { 'cache-control': 'no-store', ...reply.headers });
  response.end(reply.body);
}

const texts = {
  tooLarge: {
    zh: '内容太大了，缩小一些再试',
    en: 'This is too large. Make it smaller and try again',
    id: 'Ini terlalu besar. Perkecil lalu coba lagi',
  },
  unreadable: {
    zh: '请求的内容读不懂',
    en: "The request can't be read",
    id: 'Permintaan tidak dapat dibaca',
  },
  fault: {
    zh: '本机云端出了点问题，请稍后再试',
    en: 'Something went wrong in the local cloud. Try again in a moment',
    id: 'Ada masalah di cloud lokal. Coba lagi sebentar lagi',
  },
} satisfies Record<string, Said>;
