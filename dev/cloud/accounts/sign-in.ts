import type { Cloud } from '../cloud.ts';
import { type Call, Refusal, type Routes, type Said, textOf } from '../http/router.ts';

/** The ways into an account that the application itself uses. */
export function signIn(cloud: Cloud): Routes {
  const { accounts } = cloud;
  return {
    'GET /api/auth/desktop-login': ({ query }) => {
      const user = accounts.takeNonce(query.get('nonce') ?? '');
      if (!user) throw new Refusal(404, texts.waiting);
      return accounts.openSession(user);
    },
    'POST /api/auth/otp/send': (call) => accounts.sendCode(textOf(call.body.email), codeMail(call)),
    'POST /api/auth/otp/verify': ({ body }) =>
      accounts.openSession(accounts.redeemCode(textOf(body.email), textOf(body.token))),
    'POST /api/auth/password/login': async ({ body }) =>
      accounts.openSession(await accounts.checkPassword(textOf(body.email), String(body.password ?? ''))),
    'POST /api/auth/password/set': accounts.signedIn(({ body }, user) =>
      accounts.setPassword(user, String(body.password ?? '')),
    ),
    'POST /api/auth/refresh': ({ body }) => accounts.refresh(textOf(body.refresh_token)),
    'POST /api/auth/handoff': accounts.signedIn(({ body }, user) => {
      const next = textOf(body.next) || '/dashboard';
      return {
        url: `${cloud.address}/auth/handoff?${new URLSearchParams({ ticket: accounts.ticketFor(user), next })}`,
      };
    }),
  };
}

export const codeMail =
  ({ locale }: Pick<Call, 'locale'>) =>
  (code: string) => ({
    subject: texts.codeSubject[locale],
    text: texts.codeText[locale].replace('{code}', code),
  });

const texts = {
  waiting: {
    zh: '还没有在浏览器里登录',
    en: 'Not signed in on the web page yet',
    id: 'Belum masuk di halaman web',
  },
  codeSubject: { zh: '你的登录验证码', en: 'Your sign-in code', id: 'Kode masukmu' },
  codeText: {
    zh: '验证码 {code}，10 分钟内有效。',
    en: '{code} signs you in. It works once, within 10 minutes.',
    id: '{code} untuk masuk. Berlaku sekali, selama 10 menit.',
  },
} satisfies Record<string, Said>;
