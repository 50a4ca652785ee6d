import { randomBytes } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { userInfo } from 'node:os';
import { contentTypeOf } from '../../../common/files/names/content-type.ts';
import type { Tokens, User } from '../accounts/accounts.ts';
import { avatarPath } from '../accounts/profile.ts';
import { codeMail } from '../accounts/sign-in.ts';
import type { Cloud } from '../cloud.ts';
import { type Call, notFound, Refusal, Reply, type Routes, type Said, textOf } from '../http/router.ts';
import type { Mail } from '../services/mailbox.ts';
import { localeOf, mailArea, mailRows, showPage } from './frame.ts';
import { html } from './html.ts';

const cookieName = 'tova-local-cloud';

/** What opens in the system's browser: sign-in, the console, and the mail nobody sends. */
export function pages(cloud: Cloud): Routes {
  const { accounts, mailbox } = cloud;
  const browsers = new Map<string, string>();

  const visitorOf = ({ headers }: Call): User | null => {
    const key = new RegExp(`${cookieName}=([\\w-]+)`).exec(headers.cookie ?? '')?.[1];
    return accounts.find(browsers.get(key ?? '') ?? '');
  };
  const redirect = (path: string) => new Reply(303, { location: cloud.address + path });
  const remember = ({ home }: Call, user: User, reply: Reply): Reply => {
    const key = randomBytes(24).toString('base64url');
    browsers.set(key, user.id);
    const cookie = `${cookieName}=${key}; Path=${home}; HttpOnly; SameSite=Lax`;
    return new Reply(reply.status, { ...reply.headers, 'set-cookie': cookie }, reply.body);
  };

  /** `sentTo`: a code is on its way and can be typed in. */
  function signInPage(call: Call, now: { problem?: string; sentTo?: string; email?: string } = {}): Reply {
    const locale = localeOf(call);
    const t = (key: keyof typeof texts) => texts[key][locale];
    const { search, nonce } = carriedOn(call);
    const [first, ...others] = accounts.list().toReversed().slice(0, 4);
    const action = html`method="post" action="auth/desktop${search}"`;
    const form = now.sentTo
      ? html`<form ${action}>
  <input type="hidden" name="email" value="${now.sentTo}">
  <input class="input" name="code" inputmode="numeric" autocomplete="one-time-code" placeholder="${t('code')}" aria-label="${t('code')}" required autofocus>
  <button class="btn primary">${t('signIn')}</button>
</form>
<p class="note">${t('codeSent')} <a href="auth/desktop${search}">${t('back')}</a></p>`
      : html`<form ${action}>
  <button class="btn primary" name="user" value="${first?.id ?? 'new'}" id="one-click">${t('continueAs')} ${first ? (first.nickname ?? first.email) : ownName()}</button>
</form>
${
  others.length > 0 &&
  html`<form ${action} class="people">${others.map(
    (user) =>
      html`<button class="person" name="user" value="${user.id}"><img src=".${avatarPath(user)}" alt=""><b>${user.nickname ?? user.email}</b>${user.nickname && html`<small>${user.email}</small>`}</button>`,
  )}</form>`
}
<div class="or">${t('or')}</div>
<form ${action}>
  <input class="input" type="email" name="email" value="${now.email}" placeholder="${t('email')}" aria-label="${t('email')}" autocomplete="email" required>
  <input class="input" type="password" name="password" placeholder="${t('password')}" aria-label="${t('password')}" autocomplete="current-password">
  <div class="pair"><button class="btn" name="with" value="password">${t('signIn')}</button><button class="btn" name="with" value="code">${t('sendCode')}</button></div>
</form>`;
    return showPage(
      call,
      locale,
      {
        title: t('signIn'),
        head: { title: t('signInTitle'), text: nonce ? t('signInText') : t('signInAlone') },
        about: html`<h1>${t('hero')}</h1><p>${t('honest')}</p>${mailArea(mailbox.show(), locale)}`,
        side: html`${now.problem && html`<p class="problem" role="alert">${now.problem}</p>`}${form}`,
      },
      now.problem ? 400 : 200,
    );
  }

  function signedInPage(call: Call, user: User): Reply {
    const locale = localeOf(call);
    const t = (key: keyof typeof texts) => texts[key][locale];
    const { nonce } = carriedOn(call);
    if (!nonce) return remember(call, user, redirect('/dashboard'));
    accounts.completeNonce(nonce, user);
    const tokens = accounts.openSession(user);
    const page = showPage(call, locale, {
      title: t('signedIn'),
      head: { title: t('signedIn'), text: user.email },
      about: html`<h1>${t('doneHero')}</h1><p>${t('done')}</p>`,
      side: html`<a class="btn primary" href="${linkOf(tokens)}">${t('openTova')}</a>
<div class="or">${t('orPaste')}</div>
<input class="input code" id="code" readonly value="${codeOf(tokens)}" aria-label="${t('signInCode')}">
<button class="btn" type="button" id="copy">${t('copy')}</button>
<p class="note">${t('codeNote')}</p>
<script>
  document.getElementById('copy').onclick = async ({ currentTarget }) => {
    const code = document.getElementById('code');
    code.select();
    await navigator.clipboard.writeText(code.value);
    currentTarget.textContent = '${t('copied')}';
  };
</script>`,
    });
    return remember(call, user, page);
  }

  /** Who the sent form speaks for; `null` when a code was mailed first. */
  async function whoIs(call: Call): Promise<User | null> {
    const { body } = call;
    if (body.user === 'new') {
      const user = accounts.withEmail(ownEmail());
      if (!user.nickname) accounts.change(user, { nickname: ownName() });
      return user;
    }
    if (body.user) {
      const user = accounts.find(textOf(body.user));
      if (!user) throw notFound();
      return user;
    }
    const email = textOf(body.email);
    if (body.code) return accounts.redeemCode(email, textOf(body.code));
    if (body.with === 'password') return accounts.checkPassword(email, String(body.password ?? ''));
    accounts.sendCode(email, codeMail({ locale: localeOf(call) }));
    return null;
  }

  const dashboard = (call: Call) => {
    const user = visitorOf(call);
    if (!user) return redirect('/auth/desktop');
    const locale = localeOf(call);
    const t = (key: keyof typeof texts) => texts[key][locale];
    const own = cloud.apps.ofUser(user).map(({ app }) => app);
    const asked = own.find(({ id }) => id === call.params.appId);
    if (call.params.appId && !asked) throw notFound();
    const { tokens } = cloud.usage.monthOf(user.id);
    return showPage(call, locale, {
      title: t('console'),
      head: { title: user.nickname ?? user.email, text: user.email },
      about: asked
        ? html`<h1>${asked.name}</h1><p>${t('noVisits')}</p>`
        : html`<h1>${t('products')}</h1>${
            own.length === 0
              ? html`<p>${t('noProducts')}</p>`
              : html`<ul class="ledger">${own.map((app) => html`<li><span>${app.name}<small>${app.published_url ?? app.slug}</small></span>${app.status === 'published' ? t('online') : t('draft')}</li>`)}</ul>`
          }`,
      side: html`<ul class="ledger"><li><span>${t('modelUse')}</span>${tokens.toLocaleString(locale)}</li></ul>${mailArea(mailbox.show(), locale)}`,
    });
  };

  return {
    'GET /': (call) => (visitorOf(call) ? redirect('/dashboard') : signInPage(call)),
    'GET /auth/desktop': (call) => signInPage(call),
    'POST /auth/desktop': async (call) => {
      const email = textOf(call.body.email);
      try {
        const user = await whoIs(call);
        return user ? signedInPage(call, user) : signInPage(call, { sentTo: email });
      } catch (error) {
        if (!(error instanceof Refusal)) throw error;
        const problem = error.textIn(localeOf(call));
        return signInPage(call, { problem, email, sentTo: call.body.code ? email : undefined });
      }
    },
    'GET /auth/handoff': (call) => {
      const { query } = call;
      const user = accounts.takeTicket(query.get('ticket') ?? '');
      const next = query.get('next') ?? '';
      const page = redirect(/^\/(?![/\\])/.test(next) ? next : '/dashboard');
      return user ? remember(call, user, page) : page;
    },
    'GET /dashboard': dashboard,
    'GET /dashboard/apps/:appId/analytics': dashboard,
    'GET /inbox': (call) => inboxPage(call, mailbox.show()),
    'GET /mail': (call) =>
      new Reply(
        200,
        { 'content-type': 'text/html; charset=utf-8' },
        mailRows(mailbox.show(), localeOf(call)).text,
      ),
    'GET /assets/:file': async ({ params }) => {
      const { file = '' } = params;
      const address = assets.get(file);
      if (!address) throw notFound();
      const headers = { 'content-type': contentTypeOf(file), 'cache-control': 'max-age=3600' };
      return new Reply(200, headers, await readFile(new URL(address)));
    },
  };
}

function inboxPage(call: Call, mails: Mail[]): Reply {
  const locale = localeOf(call);
  const t = (key: keyof typeof texts) => texts[key][locale];
  return showPage(call, locale, {
    title: t('inbox'),
    head: { title: t('inbox'), text: t('inboxText') },
    about: html`<h1>${t('inboxHero')}</h1><p>${t('honest')}</p>`,
    side: mailArea(mails, locale),
  });
}

/** By name, where each lies. */
const assets = new Map([
  ['page.css', import.meta.resolve('./page.css')],
  ['boat.svg', import.meta.resolve('./boat.svg')],
  [
    'font.woff2',
    import.meta.resolve('@fontsource-variable/hanken-grotesk/files/hanken-grotesk-latin-wght-normal.woff2'),
  ],
]);

/** What the application asked for stays in the address from step to step. */
function carriedOn({ query }: Call): { nonce: string; search: string } {
  const nonce = /^[\w-]{16,128}$/.exec(query.get('nonce') ?? '')?.[0] ?? '';
  const kept = new URLSearchParams();
  const language = query.get('lang');
  if (nonce) kept.set('nonce', nonce);
  if (language) kept.set('lang', language);
  return { nonce, search: kept.size > 0 ? `?${kept}` : '' };
}

/** The first account is that of whoever uses this computer. */
const ownName = () => userInfo().username;
const ownEmail = () =>
  `${
    ownName()
      .toLowerCase()
      .replace(/[^a-z0-9._-]+/g, '') || 'me'
  }@tova.local`;

function linkOf({ access_token, refresh_token, expires_at, user }: Tokens): string {
  const fields = { access_token, refresh_token, expires_at: String(expires_at), email: user.email };
  return `velmora://auth#${new URLSearchParams(fields)}`;
}

function codeOf({ access_token: a, refresh_token: r, expires_at: e, user }: Tokens): string {
  return `TOVA1.${Buffer.from(JSON.stringify({ a, r, e, m: user.email })).toString('base64url')}`;
}

const texts = {
  signIn: { zh: '登录', en: 'Sign in', id: 'Masuk' },
  signInTitle: { zh: '登录澄舟', en: 'Sign in to Tova', id: 'Masuk ke Tova' },
  signInText: { zh: '澄舟正在等你。', en: 'Tova is waiting for you.', id: 'Tova sedang menunggumu.' },
  signInAlone: {
    zh: '登录后可以查看你的产品。',
    en: 'Then you see your products.',
    id: 'Lalu kamu melihat produkmu.',
  },
  hero: {
    zh: '点一下，就回到澄舟。',
    en: 'One click, and back to Tova.',
    id: 'Satu klik, lalu kembali ke Tova.',
  },
  honest: {
    zh: '这是只在这台电脑上运行的本机云端，代替维莫拉的云端。账号和数据都留在你的电脑里，不需要联网。',
    en: 'This small cloud runs on this computer only, in place of Velmora’s. Your account and what it keeps stay here, and no internet is needed.',
    id: 'Cloud kecil ini hanya berjalan di komputer ini, menggantikan cloud Velmora. Akun dan datanya tetap di sini, tanpa internet.',
  },
  continueAs: { zh: '继续使用', en: 'Continue as', id: 'Lanjut sebagai' },
  or: { zh: '或者用邮箱', en: 'or with your email', id: 'atau dengan emailmu' },
  email: { zh: '邮箱', en: 'Email', id: 'Email' },
  password: { zh: '密码', en: 'Password', id: 'Kata sandi' },
  code: { zh: '验证码', en: 'Code', id: 'Kode' },
  sendCode: { zh: '发送验证码', en: 'Send a code', id: 'Kirim kode' },
  codeSent: {
    zh: '验证码在左边的邮件里。',
    en: 'The code is in the mail on this page.',
    id: 'Kodenya ada di email pada halaman ini.',
  },
  back: { zh: '换个方式', en: 'Another way', id: 'Cara lain' },
  signedIn: { zh: '已登录', en: 'Signed in', id: 'Sudah masuk' },
  doneHero: { zh: '好了，回到澄舟吧。', en: 'Done. Go back to Tova.', id: 'Selesai. Kembali ke Tova.' },
  done: {
    zh: '澄舟几秒内会自动登录，这个页面可以关掉。',
    en: 'Tova signs in by itself within a few seconds. You can close this page.',
    id: 'Tova masuk sendiri dalam beberapa detik. Halaman ini boleh ditutup.',
  },
  openTova: { zh: '打开澄舟', en: 'Open Tova', id: 'Buka Tova' },
  orPaste: {
    zh: '没有反应？把登录码粘贴到澄舟',
    en: 'nothing happened? Paste this code into Tova',
    id: 'tidak terjadi apa-apa? Tempel kode ini di Tova',
  },
  signInCode: { zh: '登录码', en: 'Sign-in code', id: 'Kode masuk' },
  copy: { zh: '复制登录码', en: 'Copy the code', id: 'Salin kode' },
  copied: { zh: '已复制', en: 'Copied', id: 'Tersalin' },
  codeNote: {
    zh: '谁有这个码，谁就能登录你的账号。不要发给别人。',
    en: 'Whoever has this code can sign in as you. Share it with nobody.',
    id: 'Siapa pun yang punya kode ini bisa masuk sebagai kamu. Jangan dibagikan.',
  },
  inbox: { zh: '收件箱', en: 'Inbox', id: 'Kotak masuk' },
  inboxHero: { zh: '你的邮件到了。', en: 'Your mail is here.', id: 'Emailmu sudah tiba.' },
  inboxText: {
    zh: '把验证码填到澄舟里。',
    en: 'Type the code into Tova.',
    id: 'Ketik kodenya di Tova.',
  },
  console: { zh: '控制台', en: 'Console', id: 'Konsol' },
  products: { zh: '你的产品', en: 'Your products', id: 'Produkmu' },
  noProducts: {
    zh: '还没有产品到过云端。第一次上线时会出现在这里。',
    en: 'No product has reached the cloud yet. It appears here when it first goes live.',
    id: 'Belum ada produk di cloud. Produk muncul di sini saat pertama kali tayang.',
  },
  noVisits: {
    zh: '这台电脑上的云端不统计访问。',
    en: 'The cloud on this computer counts no visits.',
    id: 'Cloud di komputer ini tidak menghitung kunjungan.',
  },
  online: { zh: '已上线', en: 'Online', id: 'Tayang' },
  draft: { zh: '草稿', en: 'Draft', id: 'Draf' },
  modelUse: {
    zh: '30 天模型用量（token）',
    en: 'Model use in 30 days (tokens)',
    id: 'Pemakaian model 30 hari (token)',
  },
} satisfies Record<string, Said>;
