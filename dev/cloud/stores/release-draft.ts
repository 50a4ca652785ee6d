import { randomUUID } from 'node:crypto';
import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { asObject, isJsonObject, type JsonObject } from '../../../shared/as-object.ts';
import type { AppStoreState } from '../../../shared/records/app-store-release.ts';
import type { ReleaseAsset, ReleaseDraft } from '../../../shared/records/release-workflow.ts';
import type { StoredApp } from '../apps.ts';
import type { Cloud } from '../cloud.ts';
import { notFound, Refusal, Reply, type Routes, textOf } from '../router.ts';
import { fits } from '../shape.ts';
import { storeKnows } from './add-submission.ts';
import { upToDate } from './catch-up.ts';
import { emptyDraft, workflowOf } from './workflow.ts';

const isDraft = (value: unknown): value is ReleaseDraft =>
  fits(value, {
    listing: { title: 'string', screenshots: ['string'] },
    content: { assumed: ['string'] },
    markets: {},
    testers: ['string'],
  });

/** What both stores are filled from: the draft, its pictures, the privacy policy and the App Store's extras. */
export function releaseDraft(cloud: Cloud): Routes {
  const { releases } = cloud;
  const { owned, shared } = upToDate(cloud);
  const pictures = join(cloud.folder, 'store-pictures');
  const assetOf = (name: string): ReleaseAsset => ({
    ref: `asset:${name}`,
    url: `${cloud.address}/store-pictures/${name}`,
  });
  const privacyUrlOf = ({ app }: StoredApp) => `${cloud.address}/i/${app.slug}/privacy`;

  async function addPicture({ app }: StoredApp, base64: string) {
    const bytes = Buffer.from(base64, 'base64');
    if (bytes.toString('hex', 0, 3) !== 'ffd8ff') throw new Refusal(400, texts.picture);
    const name = `${randomUUID()}.jpg`;
    await mkdir(pictures, { recursive: true });
    await writeFile(join(pictures, name), bytes);
    releases.change(app.id, (release) => release.pictures.push(name));
    return { asset: assetOf(name) };
  }

  function hostPolicy(stored: StoredApp, policy: JsonObject) {
    const privacyText = textOf(policy.text) || outlineOf(policy);
    releases.change(stored.app.id, (release) => Object.assign(release, { privacyText }));
    return { privacyUrl: privacyUrlOf(stored) };
  }

  return {
    'GET /api/apps/:appId/release-workflow': shared((_call, stored) => {
      const release = releases.of(stored.app.id);
      return {
        workflow: workflowOf(stored.app, release, {
          assets: release.pictures.map(assetOf),
          playAppMissing: !storeKnows(cloud, stored, { platform: 'android' }),
          hostedPrivacyUrl: release.privacyText && privacyUrlOf(stored),
        }),
      };
    }),
    'PUT /api/apps/:appId/release-workflow': owned(({ body: { draft, revision } }, { app }) => {
      if (!isDraft(draft)) throw new Refusal(400, texts.unreadable);
      if (revision !== releases.of(app.id).revision) throw new Refusal(409, texts.conflict);
      return releases.change(app.id, (release) => {
        release.draft = draft;
        release.revision += 1;
        return { draft, revision: release.revision };
      });
    }),
    'PATCH /api/apps/:appId/release-workflow': owned(({ body }, stored) => {
      if (body.screenshot) return addPicture(stored, textOf(body.screenshot));
      if (isJsonObject(body.privacyPolicy)) return hostPolicy(stored, body.privacyPolicy);
      throw new Refusal(400, texts.unreadable);
    }),
    'GET /store-pictures/:name': async ({ params: { name = '' } }) => {
      const bytes = /^[\w-]+\.jpg$/.test(name) && (await readFile(join(pictures, name)).catch(() => null));
      if (!bytes) throw notFound();
      return new Reply(200, { 'content-type': 'image/jpeg' }, bytes);
    },
    'GET /api/apps/:appId/appstore': shared((_call, { app }) => {
      const { draft = emptyDraft(app), extras = {}, pictures: names } = releases.of(app.id);
      const appstore: AppStoreState = {
        stage: 'draft',
        unavailable: 'no_account',
        ascAppId: app.asc_app_id,
        language: draft.listing.language,
        blockers: [],
        builds: [],
        buildPicked: false,
        canWithdraw: false,
        withdrawing: false,
        sharedAccount: false,
        isOwner: true,
        extras,
        assets: names.map(assetOf),
        privacy: { items: [], collects: false, custom: false, hash: '' },
        privacyDone: false,
      };
      return { appstore };
    }),
    'PUT /api/apps/:appId/appstore': owned(({ body: { extras } }, { app }) => {
      if (!isJsonObject(extras)) throw new Refusal(400, texts.unreadable);
      releases.change(app.id, (release) => Object.assign(release, { extras }));
      return { extras };
    }),
  };
}

/** The local cloud writes no legal text: it lists what one would be written from. */
function outlineOf({ appName, supportEmail, features }: JsonObject): string {
  const used = Object.entries(asObject(features) ?? {}).flatMap(([name, on]) => (on ? [name] : []));
  return [textOf(appName), textOf(supportEmail), used.join(', ')].join('\n').trim() || '-';
}

const texts = {
  unreadable: {
    zh: '这份商店资料读不懂',
    en: "This store information can't be read",
    id: 'Informasi toko ini tidak dapat dibaca',
  },
  conflict: {
    zh: '资料已在别处更新，请刷新后再试',
    en: 'The draft was changed elsewhere. Reload it and try again',
    id: 'Draf sudah diubah di tempat lain (conflict). Muat ulang lalu coba lagi',
  },
  picture: { zh: '图片要是 JPEG 格式', en: 'The picture must be a JPEG', id: 'Gambar harus berformat JPEG' },
};
