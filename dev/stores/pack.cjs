// The store scripts of the local cloud. They act on the stand-in pages beside this file, and on no others.

const texts = {
  real: {
    zh: '这不是模拟商店的页面。本机云端的脚本不会操作真正的商店',
    en: "This is no page of the stand-in store. The local cloud's scripts never act in a real one",
    id: 'Ini bukan halaman toko tiruan. Skrip cloud lokal tidak pernah bekerja di toko asli',
  },
  signedOut: {
    zh: '登录状态失效,请重新登录 Google 账号后再试',
    en: 'Your sign-in has expired. Sign in to Google again, then retry',
    id: 'Sesi masukmu sudah berakhir. Masuk lagi ke Google, lalu coba lagi',
  },
  signedOutOfApple: {
    zh: '苹果的登录失效了,请重试并重新登录',
    en: 'Apple has signed you out. Try again and sign in once more',
    id: 'Sesi masukmu di Apple sudah berakhir. Coba lagi dan masuk sekali lagi',
  },
  slow: {
    zh: '管理中心一分钟内没有响应',
    en: "The console didn't answer within a minute",
    id: 'Konsol tidak menjawab dalam satu menit',
  },
  differs: {
    zh: '管理中心保存的内容和提交的不一样',
    en: 'The console saved something other than what was sent',
    id: 'Yang disimpan konsol berbeda dari yang dikirim',
  },
};

/** In the page, before every script: it runs only on a loaded stand-in page that somebody is signed in to. */
function guarded(texts, script, args) {
  if (document.readyState !== 'complete' || location.href === 'about:blank') return 'wait';
  const language = navigator.language.slice(0, 2);
  const fail = (reason) => `ERR ${texts[reason][language] ?? texts[reason].en}`;
  const name = document.documentElement.dataset.tovaStandIn;
  if (!name) return fail('real');
  if (name === 'sign-in') return fail(location.hostname.includes('apple') ? 'signedOutOfApple' : 'signedOut');
  const form = document.forms[0];
  const fill = (values) => {
    for (const [field, value] of Object.entries(values)) form.elements[field].value = value;
    return 'OK';
  };
  return script({ name, form, fill, fail }, ...args);
}

const inPage = (script, ...args) =>
  `(${guarded})(${JSON.stringify(texts)}, ${script}, ${JSON.stringify(args)})`;
const fillIn = (values) => inPage((page, given) => page.fill(given), values);

const formIsOpen = inPage((page) => (page.name === 'new-app' ? 'ok' : 'wait'));
const send = inPage((page) => {
  if (!page.form.reportValidity()) return `ERR ${page.form.querySelector(':invalid').validationMessage}`;
  // An earlier refusal must not be read as the answer to this one.
  document.querySelector('[role=alert]')?.remove();
  page.form.requestSubmit();
  return 'OK';
});
const newAppId = inPage((page) => {
  const refusal = document.querySelector('[role=alert]');
  if (refusal) return `ERR ${refusal.textContent}`;
  return page.name === 'app' ? `OK ${document.querySelector('output').value}` : 'wait';
});

const JXA_PROGRESS = '~/.tova-store-progress';

/** In the automation host: each step may lead somewhere, and then asks the page until it has an answer. */
function automation(steps, progressPath, tooSlow) {
  const browser = Application('Google Chrome');
  const tab = browser.windows[0].tabs.byId(1);
  let answer;
  for (const { progress, url, script } of steps) {
    if (progress) $(progress).writeToFileAtomicallyEncodingError(progressPath, true, $.NSUTF8StringEncoding);
    if (url) tab.url = url;
    const end = Date.now() + 60_000;
    const ask = () => browser.execute(tab, { javascript: script });
    for (answer = ask(); answer === 'wait' && Date.now() < end; answer = ask()) delay(0.2);
    if (answer === 'wait') return tooSlow;
    if (answer.startsWith('ERR')) break;
  }
  return answer;
}

let execute;

function runSteps(steps) {
  const language = Intl.DateTimeFormat().resolvedOptions().locale.slice(0, 2);
  const args = [steps, JXA_PROGRESS, `ERR ${texts.slow[language] ?? texts.slow.en}`];
  const answer = execute(`function run() { return (${automation})(...${JSON.stringify(args)}); }`);
  if (answer.startsWith('ERR')) throw new Error(answer.slice(4));
  return { standIn: true, saved: JSON.parse(answer) };
}

const lines = (list = []) => list.join('\n');
const pick = (record, names) => Object.fromEntries(names.map((name) => [name, record?.[name] ?? '']));

/** What each kind of task enters into its form, by step. */
const entries = {
  testers: (task) => ({
    countries: { countries: lines(task.countries) },
    list: { testers: lines(task.testers) },
  }),
  setup: (task) => ({
    listing: pick(task.listing, [
      'title',
      'shortDescription',
      'description',
      'category',
      'supportEmail',
      'privacyUrl',
    ]),
    content: pick(task.content, ['ads', 'dataCollection', 'login', 'audience']),
  }),
  review: (task) => ({ countries: { countries: lines(task.countries) } }),
  prod_access: (task) => ({ answers: task.answers ?? {} }),
  grant_app: (task) => ({ account: pick(task, ['serviceAccountEmail']) }),
  audit: () => ({}),
};

function runReleaseAction(task, developerId, user) {
  const path = `/console/u/${user}/developers/${developerId}/app/${encodeURIComponent(task.package)}/${task.kind}`;
  const entered = Object.entries(entries[task.kind](task));
  const isOpen = (page, path) => (page.name === 'form' && location.pathname === path ? 'ok' : 'wait');
  const readBack = (page, values) => {
    if (page.name !== 'saved') return 'wait';
    const kept = ([field, value]) => page.form.elements[field].value === value.replace(/\r\n?/g, '\n');
    return Object.entries(values).every(kept) ? JSON.stringify(Object.keys(values)) : page.fail('differs');
  };
  return runSteps([
    // First of all, and where the browser stands: a real console isn't even led to another page.
    { progress: 'open', script: inPage(() => 'ok') },
    { url: `https://play.google.com${path}`, script: inPage(isOpen, path) },
    ...entered.map(([progress, values]) => ({ progress, script: fillIn(values) })),
    { script: send },
    {
      progress: 'verify',
      script: inPage(readBack, Object.assign({}, ...entered.map(([, values]) => values))),
    },
  ]);
}

function reachPrivacy(_page, app) {
  const path = `/apps/${app}/distribution/privacy`;
  if (location.pathname === path) return 'ok';
  // Asked again before the page has come, it must not begin anew.
  window.leaving ??= setTimeout(() => location.assign(path));
  return 'wait';
}

async function fillPrivacy(_page, app, items) {
  async function call(method, resource, body) {
    const path = `/iris/v1/${resource}`;
    const response = await fetch(path, { method, body: JSON.stringify(body) });
    if (!response.ok) throw new Error(`${method} ${path} ${response.status} ${response.statusText}`);
    return response.json();
  }
  try {
    for (const { id } of (await call('GET', `apps/${app}/dataUsages`)).data)
      await call('DELETE', `appDataUsages/${id}`);
    for (const item of items) await call('POST', 'appDataUsages', { app, item });
    await call('PATCH', `appDataUsagesPublishState/${app}`);
    return 'OK';
  } catch (error) {
    return `ERR ${error.message}`;
  }
}

module.exports = {
  ASC_APPS_URL: 'http://connect.apple.localhost/apps',
  JS_ASC_OPEN: formIsOpen,
  jsAscFill: (name, bundleId, locale, sku) => fillIn({ name, bundleId, locale, sku }),
  JS_ASC_CREATE: send,
  JS_ASC_RESULT: newAppId,
  NAME_TAKEN_RE: /already in use|已被使用|sudah dipakai/,
  jsPrivacyProbe: (ascAppId) =>
    `document.documentElement.dataset.tovaStandIn === 'sign-in' ? 'login' : ${inPage(reachPrivacy, encodeURIComponent(ascAppId))}`,
  jsPrivacyFill: (ascAppId, items) => inPage(fillPrivacy, encodeURIComponent(ascAppId), items),
  JS_READY: formIsOpen,
  jsFill: (name, packageName) => fillIn({ name, package: packageName }),
  jsLanguage: (locale) => fillIn({ locale }),
  JS_CREATE: send,
  JS_RESULT: newAppId,
  JXA_PROGRESS,
  setJxaExecutor(executor) {
    execute = executor;
  },
  runReleaseAction,
  runSetup: runReleaseAction,
};
