/*
 * Lets the client read, save and add to the material an app's store listings are filled from.
 * Reading gathers the draft, pictures, page addresses and testers into one workflow. Saving
 * replaces the whole draft through `saveDraft`, and only if the client's revision is still the
 * current one. Smaller additions, namely a picture, a review login or a privacy policy, come
 * through PATCH and don't check the revision. Picture files lie in a folder of the cloud, and the
 * release holds just their names.
 */
import { randomBytes, randomUUID } from 'node:crypto';
import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { asObject, isJsonObject, type JsonObject } from '../../../shared/as-object.ts';
import type { ReleaseDraft } from '../../../shared/records/publishing/release-workflow.ts';
import { storeLanguageOf } from '../../../shared/records/publishing/store-choices.ts';
import type { StoredApp } from '../apps.ts';
import { timeText } from '../builds/progress.ts';
import type { Cloud } from '../cloud.ts';
import { notFound, Refusal, Reply, type Routes, textOf } from '../http/router.ts';
import { fits } from '../http/shape.ts';
import { assetOf } from './asset.ts';
import { upToDate } from './catch-up.ts';
import type { TesterPools } from './play/tester-pool.ts';
import { changedElsewhere, draftOf, workflowOf } from './play/workflow.ts';
import type { PublicPages } from './public-pages.ts';
import { saveDraft } from './save-draft.ts';

/**
 * Tests only the fields named here. Others that are read later, such as `credential`, get no check
 * from this shape.
 */
const isDraft = (value: unknown): value is ReleaseDraft =>
  fits(value, {
    listing: { title: 'string', screenshots: ['string'] },
    content: { assumed: ['string'] },
    markets: { test: ['string'], production: ['string'] },
    testers: ['string'],
  });

/** What both stores are filled from: the draft, its pictures and the privacy policy. */
export function releaseDraft(cloud: Cloud, pages: PublicPages, pool: TesterPools): Routes {
  const { releases } = cloud;
  const { owned, shared } = upToDate(cloud);
  const pictures = join(cloud.folder, 'store-pictures');

  async function addPicture({ app }: StoredApp, base64: string) {
    // Node's base64 decoding skips characters it doesn't know instead of throwing, so the check of
    // the first three bytes also turns away text that is no picture at all.
    const bytes = Buffer.from(base64, 'base64');
    if (bytes.toString('hex', 0, 3) !== 'ffd8ff') throw new Refusal(400, texts.picture);
    const name = `${randomUUID()}.jpg`;
    await mkdir(pictures, { recursive: true });
    await writeFile(join(pictures, name), bytes);
    // The name is recorded after the file is written, so a failed write leaves no picture in the
    // release that can't be read.
    releases.change(app.id, (release) => release.pictures.push(name));
    return { asset: assetOf(cloud, name) };
  }

  // The page reads the text at each request, so a new policy appears at the address already given
  // out.
  async function hostPolicy(stored: StoredApp, policy: JsonObject) {
    const privacyText = textOf(policy.text) || outlineOf(policy);
    releases.change(stored.app.id, (release) => Object.assign(release, { privacyText }));
    return { privacyUrl: await pages.addressOf(stored, 'privacy') };
  }

  /** No reviewer will come, so no backend hears of this account; its name says so. */
  const reviewLogin = () => ({
    username: 'stand-in-reviewer@example.com',
    password: randomBytes(12).toString('base64url'),
    auto: true,
    verifiedAt: timeText(cloud.now()),
  });

  return {
    'GET /api/apps/:appId/release-workflow': shared(async ({ query, locale }, stored, user) => {
      // The first reading sets the store language from that reader's locale; later readers with
      // another locale leave it as it is.
      if (!releases.of(stored.app.id).language)
        releases.change(stored.app.id, (release) =>
          Object.assign(release, { language: storeLanguageOf[locale] }),
        );
      const joinUrl = await pages.addressOf(stored, 'test');
      const consoleUrl = await pages.addressOf(stored, 'console');
      const privacyUrl = await pages.addressOf(stored, 'privacy');
      // Read after the language is set and the addresses are awaited, so the workflow is built
      // from the release as it stands now.
      const release = releases.of(stored.app.id);
      const { credential, testers } = draftOf(stored.app, release);
      // A `credential` in the query wins over the draft's, and approval also needs the app's
      // owner. The privacy address is left out until a text is stored, as its page would be a 404
      // before.
      return {
        workflow: workflowOf(cloud, stored, {
          assets: release.pictures.map((name) => assetOf(cloud, name)),
          canApprove: stored.owner === user.id && (query.get('credential') ?? credential) === 'own',
          testerPool: pool.seenBy(user, testers),
          hostedPrivacyUrl: release.privacyText && privacyUrl,
          joinUrl,
          consoleUrl,
        }),
      };
    }),
    'PUT /api/apps/:appId/release-workflow': owned(({ body: { draft, revision, draftOnly } }, stored) => {
      if (!isDraft(draft)) throw new Refusal(400, texts.unreadable);
      // Two editors may both have loaded revision 7. The first save makes it 8, and the second,
      // still sending 7, is refused instead of overwriting the first.
      if (revision !== releases.of(stored.app.id).revision) throw changedElsewhere();
      return saveDraft(cloud, stored, draft, draftOnly === true);
    }),
    'PATCH /api/apps/:appId/release-workflow': owned(({ body }, stored) => {
      // One request does one thing: a screenshot goes before a review login, and that before a
      // policy.
      if (body.screenshot) return addPicture(stored, textOf(body.screenshot));
      if (body.reviewLogin === true) return { reviewLogin: reviewLogin() };
      if (isJsonObject(body.privacyPolicy)) return hostPolicy(stored, body.privacyPolicy);
      throw new Refusal(400, texts.unreadable);
    }),
    'GET /store-pictures/:name': async ({ params: { name = '' } }) => {
      // The pattern allows no slash and no further dot, so a name can't lead out of the picture
      // folder. A name that doesn't fit and a file that can't be read both end as not found.
      const bytes = /^[\w-]+\.jpg$/.test(name) && (await readFile(join(pictures, name)).catch(() => null));
      if (!bytes) throw notFound();
      return new Reply(200, { 'content-type': 'image/jpeg' }, bytes);
    },
  };
}

/** The local cloud writes no legal text: it lists what one would be written from. */
function outlineOf({ appName, supportEmail, features }: JsonObject): string {
  // Keeps the names of the features that are switched on: `{ login: true, ads: false }` gives
  // "login".
  const used = Object.entries(asObject(features) ?? {}).flatMap(([name, on]) => (on ? [name] : []));
  // The dash stands in when nothing is known, because an empty text would count as no policy and
  // the hosted page would answer 404.
  return [textOf(appName), textOf(supportEmail), used.join(', ')].join('\n').trim() || '-';
}

const texts = {
  unreadable: {
    zh: '这份商店资料读不懂',
    en: "This store information can't be read",
    id: 'Informasi toko ini tidak dapat dibaca',
  },
  picture: { zh: '图片要是 JPEG 格式', en: 'The picture must be a JPEG', id: 'Gambar harus berformat JPEG' },
};
