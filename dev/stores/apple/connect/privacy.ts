/*
 * Keeps privacy answers in two stages. Single answers are collected in `entered` under random ids,
 * and publishing copies those of one app into `apple.publishedPrivacy`, which is what the privacy
 * page shows. The entered answers live in memory, for as long as this handler does.
 */
import { randomUUID } from 'node:crypto';
import type { Said } from '../../../cloud/http/router.ts';
import { json } from '../../../cloud/http/router.ts';
import { html } from '../../../cloud/pages/html.ts';
import { page } from '../../pages.ts';
import type { Apple, Pages } from '../apple.ts';

const title: Said = { zh: 'App 隐私', en: 'App Privacy', id: 'Privasi App' };

/** An app's privacy answers: entered one by one, and then published together. */
export function privacyPages({ publishedPrivacy }: Apple): Pages {
  const entered = new Map<string, { app: string; item: unknown }>();
  const usagesOf = (app: string) => [...entered].filter(([, usage]) => usage.app === app);

  return ({ method, url, locale, body }) => {
    // Depending on the path this is the id of an app or of one answer:
    // `/apps/42/distribution/privacy` gives 42.
    const id = url.pathname.match(/\/(?:apps|appDataUsages\w*)\/([^/]+)/)?.[1] ?? '';
    switch (`${method} ${url.pathname}`) {
      case `GET /apps/${id}/distribution/privacy`: {
        const answers = JSON.stringify(publishedPrivacy.get(id) ?? [], null, 2);
        return page('privacy', locale, title[locale], html`<pre>${answers}</pre>`);
      }
      case `GET /iris/v1/apps/${id}/dataUsages`:
        return json({ data: usagesOf(id).map(([usage]) => ({ id: usage })) });
      case `DELETE /iris/v1/appDataUsages/${id}`:
        return json({}, entered.delete(id) ? 200 : 404);
      case 'POST /iris/v1/appDataUsages':
        entered.set(randomUUID(), JSON.parse(body));
        return json({}, 201);
      case `PATCH /iris/v1/appDataUsagesPublishState/${id}`:
        // Replaces the earlier list as a whole, so a deleted answer stays on the page until the
        // next publishing.
        publishedPrivacy.set(
          id,
          usagesOf(id).map(([, { item }]) => item),
        );
        return json({});
      default:
        return undefined;
    }
  };
}
