import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, afterEach, describe, expect, test, vi } from 'vitest';
import { temporaryFolder } from '../../../desktop/windows/testing.ts';
import { json, Reply } from '../../../dev/cloud/http/router.ts';
import type { Visit } from '../../../dev/stores/apple/apple.ts';
import { team } from '../../../dev/stores/apple/team.ts';
import { signedPack } from '../../../dev/stores/signed-pack.ts';
import type { PrivacyItem } from '../../../shared/records/publishing/store-choices.ts';
import { startAppleSites } from '../../../tests/support/stand-ins/apple-sites.ts';
import { appText } from '../../settings/language.ts';
import { loadStorePack } from '../pack/store-pack.ts';
import { generateAscApiKey, type OnKeyStep, type Unsaved } from './binding/generate-key.ts';
import { fetchTeamIdFromAsc } from './binding/team-id.ts';
import { createAscApp } from './connect/create-app.ts';
import { runAppPrivacyFill } from './connect/fill-privacy.ts';
import { readReviewRejection } from './review/read-rejection.ts';

const folder = await temporaryFolder();
const standIn = await startAppleSites(folder.path);
const { apple, sites, opened } = standIn;
const scripts = loadStorePack((await signedPack()).code);

afterEach(() => {
  Object.assign(apple, { roles: ['ADMIN'], download: 'key', takesTokens: true, intercept: undefined });
  expect(opened.filter((window) => !window.closed)).toEqual([]);
});
afterAll(async () => {
  await standIn.close();
  await folder.remove();
});

/** Does something whenever such a request arrives; what that answers goes out in place of the page. */
function on(request: RegExp, act: (visit: Visit) => unknown): void {
  apple.intercept = (visit) => {
    const answer = request.test(`${visit.method} ${visit.url.pathname}`) && act(visit);
    return answer instanceof Reply ? answer : undefined;
  };
}
const closeWindow = () => opened.at(-1)?.close();
/** The page gets nothing to go on with, however long closing takes. */
const closeAt = (request: RegExp) => on(request, () => closeWindow() && new Reply(200, {}, ''));

// In this order: the sign-in of one test serves the next.
describe('making an API key', () => {
  const generate = (onStep: OnKeyStep = () => {}, signal?: AbortSignal) =>
    generateAscApiKey(sites, onStep, signal);

  test('the sign-in is waited for a quarter of an hour', async () => {
    const late = generate(() => standIn.forward(15 * 60_000));
    await expect(late).rejects.toMatchObject({ code: 'login_timeout' });
  });

  test('after one sign-in the key is made, and only that key is taken', async () => {
    const steps = vi.fn();
    const [made] = await Promise.all([generate(steps), standIn.signIn()]);
    expect(steps.mock.calls.flat()).toEqual(['login', 'keygen', 'team']);
    const [{ id, name } = { id: '', name: '' }] = apple.keys.list('api');
    expect(name).toMatch(/^澄舟 \d{8}-\d{6}$/);
    expect(made).toMatchObject({
      keyId: id,
      issuerId: team.issuerId,
      teamId: team.id,
      session: { firstName: 'Sam', email: team.user.emailAddress, team: team.name },
    });
    const pause = vi.fn(async () => {});
    const key = { key_id: id, issuer_id: team.issuerId, p8: made.p8 };
    expect(await fetchTeamIdFromAsc(key, pause)).toBe(team.id);
    const other = await apple.keys.handOut((await apple.keys.add('api', 'other')).id);
    expect(await fetchTeamIdFromAsc({ ...key, p8: other ?? '' }, pause)).toBeNull();
    expect(pause).toHaveBeenCalledTimes(4);
  });

  test('no file keeps a key; after a restart nobody signs in; with a refused token the portal names the team', async () => {
    await standIn.restart();
    const entries = await readdir(folder.path, { recursive: true, withFileTypes: true });
    for (const { parentPath, name } of entries.filter((entry) => entry.isFile()))
      expect((await readFile(join(parentPath, name))).includes('BEGIN PRIVATE'), name).toBe(false);

    apple.takesTokens = false;
    standIn.forward(1000);
    const steps = vi.fn();
    const { teamId } = await generate(steps);
    expect([steps.mock.calls.flat(), teamId]).toEqual([['keygen', 'team'], team.id]);
  });

  test('a key that was not saved serves the next try, unless the team has no such key', async () => {
    const unsaved: Unsaved = { key: { keyId: 'OFANOTHER1', issuerId: 'issuer', p8: 'key' } };
    const before = apple.keys.list('api').length;
    standIn.forward(1000);
    apple.takesTokens = false;
    closeAt(/GET \/account/);
    const tryWithIt = () => generateAscApiKey(sites, () => {}, undefined, unsaved);
    await expect(tryWithIt()).rejects.toMatchObject({ code: 'canceled' });
    apple.takesTokens = true;
    standIn.forward(1000);
    const { keyId } = await tryWithIt();
    expect(apple.keys.list('api').slice(before)).toMatchObject([{ id: keyId }]);
  });

  /** Every limit runs out from now on, also one that is yet to begin. */
  const runOut = () => (hurry ??= setInterval(() => standIn.forward(60_000), 20));
  let hurry: NodeJS.Timeout | undefined;
  afterEach(() => {
    clearInterval(hurry);
    hurry = undefined;
  });
  const keysPage = (body: string) =>
    on(/integrations/, () => new Reply(200, { 'content-type': 'text/html' }, body));
  const add = '<svg class="AddIcon"></svg></button>';

  test.each([
    ['a missing right', 'not_admin', 'asc.notAdmin', () => Object.assign(apple, { roles: ['DEVELOPER'] })],
    [
      'a fiftieth key',
      'key_limit',
      'asc.fiftyKeys',
      () => keysPage(`<button>${add}<table>${'<tr><td>'.repeat(50)}`),
    ],
    ['a locked button', 'key_limit', 'asc.noMoreKeys', () => keysPage(`<button aria-disabled="true">${add}`)],
    ['a closed window', 'canceled', 'asc.bindClosed', () => closeAt(/POST \/keys/)],
    [
      'a download that never comes',
      'download_failed',
      'asc.downloadSlow',
      () => on(/GET \/keys/, () => runOut() && new Reply(204, {})),
    ],
    [
      'another file',
      'download_failed',
      'asc.downloadNoKey',
      () => Object.assign(apple, { download: 'other file' }),
    ],
  ] as const)('%s ends in a plain reason', async (_case, code, text, arrange) => {
    standIn.forward(1000);
    arrange();
    await expect(generate()).rejects.toMatchObject({ code, message: appText(text) });
  });

  test("Apple's own refusal is quoted", async () => {
    standIn.forward(1000);
    on(/POST \/keys/, () => json({}, 409));
    const refused = generate().catch((error: unknown) => error);
    const shown = () =>
      opened
        .at(-1)
        ?.run<string>('document.body.innerText')
        .catch(() => '');
    await expect.poll(shown).toContain('(409)');
    runOut();
    expect(await refused).toMatchObject({ code: 'page_changed', message: expect.stringContaining('(409)') });
  });

  test('a stop closes the window', async () => {
    const stop = new AbortController();
    await expect(generate(() => stop.abort(), stop.signal)).rejects.toMatchObject({ code: 'canceled' });
  });

  test('a sign-out on the way is not taken for a changed page', async () => {
    standIn.forward(1000);
    on(/POST \/keys/, () => {
      apple.session++;
      return runOut() && json({}, 401);
    });
    await expect(generate()).rejects.toMatchObject({
      code: 'bind_failed',
      message: appText('asc.signedOut'),
    });
  });
});

describe('reading a rejection', () => {
  const at = '2030-01-02T03:04:05Z';
  const rejection = {
    at,
    text: 'Sign in & <b>pay</b>\n\nThanks',
    reasons: [{ section: '2.1', description: 'More' }],
  };
  const read = (login = false) => readReviewRejection(sites, '7', login);
  apple.reviewsOf = async (app) =>
    app === '7' ? [{ id: 'r1', state: 'UNRESOLVED_ISSUES', submittedDate: at, rejection }] : [];

  test('the window is shown only when a sign-in was asked for', async () => {
    expect(await read()).toEqual({ status: 'login' });
    const [closed] = await Promise.all([read(true), standIn.askedToSignIn().then(closeWindow)]);
    expect(closed).toEqual({ status: 'login' });
    const [found] = await Promise.all([read(true), standIn.signIn()]);
    expect(found).toEqual({ status: 'ok', ...rejection });
  });

  test.each([
    [/Threads$/, new Reply(200, {}, '<title>Sign in</title>'), { status: 'login' }],
    [/Threads$/, json({}, 500), { status: 'error', message: 'App Store Connect 500' }],
    [/Messages$/, json({}, 500), { status: 'none' }],
  ])('trouble at %s is an answer', async (request, reply, answer) => {
    on(request, () => reply);
    expect(await read()).toEqual(answer);
  });

  test("a list that can't be filtered is asked of the app", async () => {
    const list = { data: [{ id: 'r1', attributes: { submittedDate: at } }] };
    on(/reviewSubmissions/, ({ url }) => (url.pathname.includes('/apps/7/') ? json(list) : json({}, 404)));
    expect(await read()).toMatchObject({ status: 'ok' });
  });
});

test('an app gets the first name that is free, and no other refusal leads to the next', async () => {
  const create = (names: string[], sku = 'tide') =>
    createAscApp(sites, scripts, { names, sku, bundleId: 'com.example.tide', locale: 'en-US' });
  apple.session++;
  const [first] = await Promise.all([create(['Tide']), standIn.signIn()]);
  expect([first, await create(['Tide', 'Tide "2"'])]).toEqual(
    [first, first].map(() => expect.stringMatching(/^\d+$/)),
  );
  await expect(create(['Tide', 'Tide "2"'])).rejects.toThrow('Tide "2" is already in use');

  const refusal = '<html data-tova-stand-in="new-app"><p role="alert">No such bundle id</p>';
  const refuse = vi.fn(() => new Reply(200, { 'content-type': 'text/html' }, refusal));
  on(/POST/, refuse);
  await expect(create(['Ebb', 'Flow'])).rejects.toThrow('No such bundle id');
  expect(refuse).toHaveBeenCalledOnce();
});

describe('filling in App Privacy', () => {
  const items: PrivacyItem[] = [{ category: 'NAME', purposes: ['APP_FUNCTIONALITY'], linked: true }];
  const privacy = { items, hash: 'h1', collects: true, custom: false };
  const cloud = { appStoreState: async () => ({ appstore: { privacy } }), appStoreAction: vi.fn() };
  const fill = () =>
    runAppPrivacyFill({ sites, cloud, pauseMs: 0, pack: { getStorePack: async () => scripts } }, 'app', '7');
  afterEach(() => void cloud.appStoreAction.mockClear());

  test('a passing failure gets a second try, which enters nothing twice', async () => {
    on(/PATCH/, vi.fn().mockReturnValueOnce(json({}, 503)));
    expect(await fill()).toEqual({ ok: true, auto: true });
    expect(apple.publishedPrivacy.get('7')).toEqual(items);
    expect(cloud.appStoreAction).toHaveBeenCalledExactlyOnceWith('app', {
      action: 'privacyDone',
      hash: 'h1',
    });
  });

  test('after a refusal the person gets the page, until they close it', async () => {
    on(/PATCH/, () => json({}, 409));
    const filled = fill();
    await expect
      .poll(() => opened.at(-1)?.visible && opened.at(-1)?.url)
      .toMatch(/\/7\/distribution\/privacy$/);
    await closeWindow();
    expect(await filled).toMatchObject({
      auto: false,
      failure: { step: 'publish', reason: 'rejected', status: 409, tries: 1 },
    });
    expect(cloud.appStoreAction).not.toHaveBeenCalled();
  });

  test('who closes the sign-in is left alone', async () => {
    apple.session++;
    const before = opened.length;
    await expect(Promise.all([fill(), standIn.askedToSignIn().then(closeWindow)])).rejects.toThrow(
      appText('asc.privacyClosed'),
    );
    expect(opened).toHaveLength(before + 1);
  });
});
