import { createHash, randomInt, X509Certificate } from 'node:crypto';
import type { IncomingMessage } from 'node:http';
import { createServer } from 'node:https';
import { text } from 'node:stream/consumers';
import { productionAccessQuestions } from '../../shared/records/publishing/store-choices.ts';
import { acceptedLanguage, type Spoken } from '../cloud/http/language.ts';
import { listen } from '../cloud/http/listen.ts';
import { Reply, redirect } from '../cloud/http/router.ts';
import { Kept } from '../cloud/kept.ts';
import { makeCertificate } from '../git-host/certificate.ts';
import { appListPage, appPage, formPage, newAppPage, signInPage, type Values } from './pages.ts';

const hosts = { console: 'play.google.com', signIn: 'accounts.google.com' };
const home = '/console/u/0/developers/1000000000000000001';

const newAppFields = ['name', 'package', 'locale'];

const forms = new Map<string, readonly string[]>(
  Object.entries({
    testers: ['countries', 'testers'],
    setup: [
      'title',
      'shortDescription',
      'description',
      'category',
      'supportEmail',
      'privacyUrl',
      'ads',
      'dataCollection',
      'login',
      'audience',
    ],
    review: ['countries'],
    prod_access: productionAccessQuestions,
    grant_app: ['serviceAccountEmail'],
    audit: [],
  }),
);

interface Visit {
  locale: Spoken;
  path: string;
  posted?: Values;
}

export interface StandInStores {
  /** A browser with these finds the stand-ins under the stores' names, and nothing else at all. */
  browserFlags: string[];
  /** What each form was last saved with, by `app/form`. No page shows it again: every local user can reach them. */
  saved: Map<string, Values>;
  signOut(): void;
  close(): void;
}

/** The few pages of the Play Console that the local cloud's scripts drive. They don't keep the process alive. */
export async function startStores(folder: string): Promise<StandInStores> {
  const apps = new Kept<{ play: Values[] }>(
    folder,
    'stand-in-stores',
    { play: [] },
    { play: [{ '*': 'string' }] },
  );
  const saved = new Map<string, Values>();
  let session = 0;

  async function newApp({ locale, posted }: Visit): Promise<Reply> {
    if (!posted) return newAppPage(locale, newAppFields);
    if (apps.value.play.some((one) => one.package === posted.package))
      return newAppPage(locale, newAppFields, posted, posted.package);
    const id = String(randomInt(1e9, 1e10));
    apps.change((all) => all.play.push({ ...posted, id }));
    await apps.saved();
    return appPage(locale, posted.name ?? '', id);
  }

  function appForm({ locale, path, posted }: Visit): Reply {
    const [name = '', form = ''] = path.split('/').slice(-2);
    const fields = forms.get(form);
    if (!fields) return new Reply(404, {});
    if (posted) saved.set(`${name}/${form}`, posted);
    return formPage(locale, `${name} · ${form}`, fields, posted);
  }

  function playConsole(visit: Visit, cookies: string) {
    const { locale, path, posted } = visit;
    const cookie = `stand-in=${session}`;
    if (path === '/console/enter' && posted)
      return redirect(`${home}/app-list`, { 'set-cookie': `${cookie}; Path=/; Secure; Max-Age=31536000` });
    if (!cookies.split('; ').includes(cookie)) return redirect(`https://${hosts.signIn}/ServiceLogin`);
    if (path === `${home}/create-new-app`) return newApp(visit);
    if (path.startsWith(`${home}/app/`)) return appForm(visit);
    if (path !== `${home}/app-list`) return redirect(`${home}/app-list`);
    return appListPage(
      locale,
      apps.value.play.map(({ name = '' }) => name),
    );
  }

  async function answer(request: IncomingMessage): Promise<Reply> {
    const { headers, method, url = '' } = request;
    const visit = {
      locale: acceptedLanguage(headers['accept-language']),
      path: url.replace(/\?.*/, ''),
      posted: method === 'POST' ? valuesOf(await text(request)) : undefined,
    };
    if (headers.host === hosts.console) return playConsole(visit, headers.cookie ?? '');
    if (headers.host === hosts.signIn)
      return signInPage(visit.locale, `https://${hosts.console}/console/enter`);
    return new Reply(404, {});
  }

  const certificate = makeCertificate();
  const server = createServer(certificate, async (request, response) => {
    const reply = await answer(request).catch((error: unknown) => new Reply(500, {}, String(error)));
    response.writeHead(reply.status, { 'cache-control': 'no-store', ...reply.headers }).end(reply.body);
  }).unref();

  return {
    browserFlags: flagsFor(await listen(server, 0), certificate.cert),
    saved,
    signOut: () => void session++,
    close: () => server.close().closeAllConnections(),
  };
}

const valuesOf = (body: string): Values =>
  Object.fromEntries(
    [...new URLSearchParams(body)].map(([name, value]) => [name, value.replaceAll('\r\n', '\n')]),
  );

function flagsFor(port: number, certificate: string): string[] {
  const key = new X509Certificate(certificate).publicKey.export({ type: 'spki', format: 'der' });
  const rules = [...Object.values(hosts).map((host) => `MAP ${host} 127.0.0.1:${port}`), 'MAP * ~NOTFOUND'];
  return [
    `--host-resolver-rules=${rules.join(',')}`,
    // A proxy would look the names up itself, and find the real stores.
    '--no-proxy-server',
    `--ignore-certificate-errors-spki-list=${createHash('sha256').update(key).digest('base64')}`,
    '--password-store=basic',
    '--use-mock-keychain',
  ];
}
