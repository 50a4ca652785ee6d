import { isJsonObject } from '../../../../shared/as-object.ts';
import type { Cloud } from '../../cloud.ts';
import { Refusal, type Routes } from '../../http/router.ts';
import { fits } from '../../http/shape.ts';
import { appStoreNotice } from '../../pages/app-store-notice.ts';
import { upToDate } from '../catch-up.ts';
import { act } from './actions.ts';
import { appStoreState } from './app-store-state.ts';
import { appleAccountOf } from './apple-account.ts';
import { reviewAttachments } from './review-attachments.ts';
import { toldReviews } from './told-reviews.ts';

/** A release that goes through the App Store's stages without reaching it. */
export function appStoreRoutes(cloud: Cloud): Routes {
  const { owned, shared } = upToDate(cloud);

  cloud.apps.addDetail((stored) => {
    const account = appleAccountOf(cloud, stored);
    return account?.locked ? { appleAccount: account } : {};
  });

  return {
    ...reviewAttachments(cloud),
    'GET /api/apps/:appId/appstore': shared((_call, stored, user) => ({
      appstore: appStoreState(cloud, stored, stored.owner === user.id),
    })),
    'PUT /api/apps/:appId/appstore': owned(({ body: { extras } }, { app }) => {
      if (!isJsonObject(extras) || !isReadable(extras.keywords, extras.privacyItems))
        throw new Refusal(400, unreadable);
      cloud.releases.change(app.id, (release) => Object.assign(release, { extras }));
      return { extras };
    }),
    'POST /api/apps/:appId/appstore': owned(({ body }, stored) => act(cloud, stored, body)),
    'GET /stand-in/app-store/connect': appStoreNotice,
    'GET /stand-in/app-store/:ascAppId/reviews': ({ params: { ascAppId = '' } }) => ({
      reviews: toldReviews(cloud, ascAppId),
    }),
  };
}

const isReadable = (keywords: unknown, privacyItems: unknown) =>
  fits(keywords ?? '', 'string') && fits(privacyItems ?? [], [{ category: 'string', purposes: ['string'] }]);

const unreadable = {
  zh: '这份 App Store 资料读不懂',
  en: "This App Store information can't be read",
  id: 'Informasi App Store ini tidak dapat dibaca',
};
