import { fieldOf } from '../../../../shared/as-object.ts';
import type { PlayGrantState } from '../../../../shared/records/publishing/release-workflow.ts';
import type { User } from '../../accounts/accounts.ts';
import type { StoredApp } from '../../apps.ts';
import type { Cloud } from '../../cloud.ts';
import { type Call, notFound, Refusal, type Routes, type Said, textOf } from '../../http/router.ts';
import { localeOf, showPage } from '../../pages/frame.ts';
import { html } from '../../pages/html.ts';
import { storeKnows } from '../add-submission.ts';
import { upToDate } from '../catch-up.ts';
import type { StoreAccounts } from '../store-accounts.ts';
import { closedTestOf } from './closed-test.ts';
import type { StoredTask } from './play-record.ts';
import { changePlay, ensureTask, finishTask, playOf, steps, taskAt, taskStatus } from './tasks.ts';
import { blockersOf, changedElsewhere, draftOf, packageOf } from './workflow.ts';

const kinds = new Map<unknown, 'testers' | 'setup' | 'review'>([
  ['testers', 'testers'],
  ['setup', 'setup'],
  ['declarations', 'setup'],
  ['review', 'review'],
]);

/** Tasks in the Play Console: asking for one, the holder's page, and the queue of those in one's own account. */
export function consoleWork(cloud: Cloud, storeAccounts: StoreAccounts): Routes {
  const { accounts, apps, releases } = cloud;
  const { owned, shared } = upToDate(cloud);
  const tasksOf = (user: User) =>
    apps
      .ofUser(user)
      .flatMap((stored) =>
        Object.values(playOf(releases.of(stored.app.id)).tasks).map((task) => ({ stored, task })),
      );
  const queueOf = (user: User) =>
    tasksOf(user)
      .filter(({ task }) => task.local && task.kind !== 'creation')
      .filter(({ task }) => ['confirmed', 'running'].includes(taskStatus(task, cloud.now())))
      .sort((a, b) => a.task.at - b.task.at);

  function grantOf(stored: StoredApp): { grant: PlayGrantState } {
    const release = releases.of(stored.app.id);
    const hosted = draftOf(stored.app, release).credential === 'shared';
    const task = taskAt(playOf(release).tasks.grant_app, cloud.now());
    return { grant: { hosted, task, serviceAccountEmail: storeAccounts.of(stored.owner, 'google').name } };
  }

  function holderPage(call: Call) {
    const { stored, task } =
      accounts
        .list()
        .flatMap(tasksOf)
        .find((one) => one.task.id === call.params.id) ?? {};
    if (!stored || !task || (task.local && task.kind === 'creation')) throw notFound();
    const waits = () => taskStatus(task, cloud.now()) === 'pending';
    if (call.request.method === 'POST' && waits())
      changePlay(cloud, stored, () => Object.assign(task, { confirmedAt: cloud.now() }));
    const locale = localeOf(call);
    return showPage(call, locale, {
      title: stored.app.name,
      head: { title: stored.app.name, text: task.kind },
      about: html`<h1>${texts.standIn[locale]}</h1><p>${texts.nothingReal[locale]}</p>`,
      side: waits()
        ? html`<form method="post"><button class="btn primary">${texts.confirm[locale]}</button></form>`
        : html`<p class="note">${texts.confirmed[locale]}</p>`,
    });
  }

  return {
    'POST /api/apps/:appId/release-workflow': owned(({ body }, stored) => {
      const kind = kinds.get(body.action);
      if (!kind) throw notFound();
      const release = releases.of(stored.app.id);
      const draft = draftOf(stored.app, release);
      if (body.revision !== release.revision) throw changedElsewhere();
      if (!storeKnows(cloud, stored, { platform: 'android' })) throw new Refusal(409, texts.noApp);
      const ready = {
        testers: draft.testers.length > 0 && draft.markets.test.length > 0,
        setup: blockersOf(draft).length === 0,
        review:
          draft.markets.production.length > 0 && closedTestOf(cloud, release).productionState === 'granted',
      };
      if (!ready[kind]) throw new Refusal(400, texts[kind]);
      const task = ensureTask(cloud, stored, kind, (body.credential ?? draft.credential) === 'own');
      return { status: taskStatus(task, cloud.now()), notified: true };
    }),
    'GET /api/apps/:appId/play-grant': shared((_call, stored) => grantOf(stored)),
    'POST /api/apps/:appId/play-grant': owned(({ body }, stored) => {
      const { hosted, task } = grantOf(stored).grant;
      if (hosted && (!task || body.retry === true)) ensureTask(cloud, stored, 'grant_app', false);
      return grantOf(stored);
    }),
    'GET /api/store/own-actions': accounts.signedIn((_call, user) => ({
      tasks: queueOf(user).map(({ stored, task }) => orderOf(cloud, stored, task)),
    })),
    'POST /api/store/own-actions/:id': accounts.signedIn(({ params, body }, user) => {
      const { stored, task } = queueOf(user).find((one) => one.task.id === params.id) ?? {};
      if (!stored || !task) throw notFound();
      if (body.progress) {
        const step = steps.find((one) => one === fieldOf(body.progress, 'step')) ?? 'open';
        return void changePlay(cloud, stored, () => Object.assign(task, { progress: { step } }));
      }
      const error = body.status === 'verified' ? undefined : textOf(body.error) || 'failed';
      finishTask(cloud, stored, task, { at: cloud.now(), error });
    }),
    'GET /store/release/:id': holderPage,
    'POST /store/release/:id': holderPage,
  };
}

/** All that a script needs to do the task. */
function orderOf({ releases }: Cloud, { app }: StoredApp, { id, kind }: StoredTask) {
  const release = releases.of(app.id);
  const { appId, accessDraft } = playOf(release);
  const { testers, markets, listing, content } = draftOf(app, release);
  return {
    id,
    kind,
    appName: app.name,
    package: packageOf(app, release),
    playAppId: appId,
    ...(kind === 'testers' && { testers, countries: markets.test }),
    ...(kind === 'setup' && { listing, content }),
    ...(kind === 'review' && { countries: markets.production }),
    ...(kind === 'prod_access' && { answers: accessDraft?.answers }),
  };
}

const texts = {
  noApp: {
    zh: '先在 Google Play 登记这个 App',
    en: 'Register this app in Google Play first',
    id: 'Daftarkan dulu app ini di Google Play',
  },
  testers: {
    zh: '至少要有一位测试员和一个国家或地区',
    en: 'At least one tester and one country are needed',
    id: 'Perlu paling sedikit satu penguji dan satu negara',
  },
  setup: {
    zh: '商店资料还没填完',
    en: "The store listing isn't complete yet",
    id: 'Listing toko belum lengkap',
  },
  review: {
    zh: '要先拿到正式发布权限，并选好国家或地区',
    en: 'This needs production access and at least one country',
    id: 'Ini perlu akses produksi dan paling sedikit satu negara',
  },
  standIn: { zh: '这不是真的商店', en: 'This is no real store', id: 'Ini bukan toko asli' },
  nothingReal: {
    zh: '你在这里扮演商店账号的负责人。确认之后，没有任何东西会交给 Google Play。',
    en: 'Here you play the holder of the store account. Nothing reaches Google Play when you confirm.',
    id: 'Di sini kamu berperan sebagai pemegang akun toko. Tidak ada yang sampai ke Google Play saat kamu mengonfirmasi.',
  },
  confirm: { zh: '确认', en: 'Confirm', id: 'Konfirmasi' },
  confirmed: {
    zh: '已确认，可以回到澄舟了。',
    en: 'Confirmed. You can go back to Tova.',
    id: 'Sudah dikonfirmasi. Kamu bisa kembali ke Tova.',
  },
} satisfies Record<string, Said>;
