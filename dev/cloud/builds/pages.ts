/*
 * Renders the web page of a build in the caller's language. Both routes share one handler: the
 * slug finds the app and its release, a build is chosen from the release's list, and its status is
 * worked out for the present moment. Reloading the page therefore shows progress without anything
 * being written. A slug or build that isn't found ends in the same not-found error.
 */
import type { CloudBuild } from '../../../shared/records/publishing/cloud-app.ts';
import type { Cloud } from '../cloud.ts';
import { type Call, notFound, type Routes, type Said } from '../http/router.ts';
import { localeOf, showPage } from '../pages/frame.ts';
import { html } from '../pages/html.ts';
import { buildStatus } from './progress.ts';

/** Where the links to a package, a log or a store lead: they tell what was read, and that no more came of it. */
export function installPages(cloud: Cloud): Routes {
  const appOf = ({ params }: Call) => {
    const stored = cloud.apps.withSlug(params.slug ?? '');
    if (!stored) throw notFound();
    return { app: stored.app, release: cloud.releases.of(stored.app.id) };
  };

  function buildPage(call: Call) {
    const { app, release } = appOf(call);
    const { id } = call.params;
    // Without an id, the app's own address leads to the first preview build in the list, which is
    // the newest, since new builds are put in front. Production builds open by id only.
    const build = release.builds.find((one) => (id ? one.id === id : one.profile === 'preview'));
    if (!build) throw notFound();
    const locale = localeOf(call);
    const t = (key: keyof typeof texts) => texts[key][locale];
    const status = buildStatus(build, cloud.now());
    // Gives false instead of a row when the value is undefined. A file count of 0 still gets its
    // row, which a plain truth test would drop.
    const row = (name: keyof typeof texts, value?: string | number) =>
      value !== undefined && html`<li><span>${t(name)}</span>${value}</li>`;
    return showPage(call, locale, {
      title: app.name,
      head: { title: app.name, text: build.platform === 'ios' ? 'iPhone' : 'Android' },
      about: html`<h1>${t('hero')}</h1><p>${t('honest')}</p>`,
      side: html`<ul class="ledger">${[
        row('state', statuses[status][locale]),
        row('version', `${build.versionName ?? ''} (${build.versionCode})`),
        row('identifier', build.identifier),
        row('files', build.files),
      ]}</ul>${status === 'failed' && html`<p class="problem">${build.failure?.error}</p>`}`,
    });
  }

  return {
    'GET /i/:slug': buildPage,
    'GET /i/:slug/builds/:id': buildPage,
  };
}

/**
 * The Record type makes the compiler ask for a wording for each status that CloudBuild allows, so
 * a new status can't be left without a label.
 */
const statuses: Record<CloudBuild['status'], Said> = {
  queued: { zh: '排队中', en: 'Queued', id: 'Mengantre' },
  submitted: { zh: '排队中', en: 'Queued', id: 'Mengantre' },
  building: { zh: '打包中', en: 'Building', id: 'Sedang di-build' },
  ready: { zh: '完成', en: 'Finished', id: 'Selesai' },
  failed: { zh: '失败', en: 'Failed', id: 'Gagal' },
  canceled: { zh: '已取消', en: 'Canceled', id: 'Dibatalkan' },
  needs_build: { zh: '需要完整打包', en: 'Needs a full build', id: 'Perlu build penuh' },
};

/**
 * satisfies checks that each entry is a full Said but keeps the exact keys, so t and row accept
 * only names that exist here.
 */
const texts = {
  hero: {
    zh: '这里没有真正的安装包',
    en: 'There is no real package here',
    id: 'Tidak ada paket sungguhan di sini',
  },
  honest: {
    zh: '本机云端只解开并读取你上传的项目，不编译、不签名，也不会把任何东西交给 TestFlight、App Store 或 Google Play。',
    en: 'The local cloud unpacks and reads the project you upload. It compiles and signs nothing, and nothing reaches TestFlight, the App Store or Google Play.',
    id: 'Cloud lokal membuka dan membaca proyek yang kamu unggah. Tidak ada yang dikompilasi atau ditandatangani, dan tidak ada yang sampai ke TestFlight, App Store, atau Google Play.',
  },
  state: { zh: '状态', en: 'State', id: 'Status' },
  version: { zh: '版本', en: 'Version', id: 'Versi' },
  identifier: { zh: '标识', en: 'Identifier', id: 'Pengenal' },
  files: { zh: '收到的文件', en: 'Files received', id: 'File diterima' },
} satisfies Record<string, Said>;
