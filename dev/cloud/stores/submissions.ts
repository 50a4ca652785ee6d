/*
 * Takes a finished build to a store's track and reports how far it and earlier submissions have
 * come. A submission is checked for its build, its track and whether the store knows the app, in
 * that order; what passes is stored, and what fails is refused with what the client needs next.
 * Progress is computed from stored times and the clock on each read. The handlers are wrapped by
 * `upToDate`, and app details run `catchUp` themselves. The version routes read the same
 * submissions to tell what is live.
 */
import type { StoredApp } from '../apps.ts';
import { buildPages } from '../builds/build-pages.ts';
import { buildStatus, endOf, submissionAt, submissionStatus } from '../builds/progress.ts';
import type { StoredBuild, StoredSubmission } from '../builds/releases.ts';
import type { Cloud } from '../cloud.ts';
import { notFound, Refusal, type Routes, textOf } from '../http/router.ts';
import { addSubmission, storeKnows } from './add-submission.ts';
import { appStoreOf } from './app-store/change-app-store.ts';
import { liveReview } from './app-store/review-progress.ts';
import { catchUp, upToDate } from './catch-up.ts';
import { askForCreation } from './play/creation.ts';
import { packageOf } from './play/workflow.ts';
import type { PublicPages } from './public-pages.ts';

/**
 * The tracks a build can be sent to, by platform. A name from the other platform's list is
 * refused.
 */
const tracks = { ios: ['testflight'], android: ['internal', 'closed', 'production'] } as const;

/** Submissions that go through a store's stages without reaching any store. */
export function submissions(cloud: Cloud, pages: PublicPages): Routes {
  const { apps, releases } = cloud;
  const { owned, shared } = upToDate(cloud);
  // Turns a stored submission into what the client sees at this moment. It is async because the
  // TestFlight page's address has to be awaited.
  const told = async (stored: StoredApp, submission: StoredSubmission) =>
    submissionAt(
      submission,
      cloud.now(),
      buildPages(cloud, stored),
      await pages.addressOf(stored, 'testflight'),
    );
  // Done is judged against the clock at the time of the call, so a submission can join this list
  // without having been written to.
  const delivered = ({ app }: StoredApp) =>
    releases.of(app.id).submissions.filter((one) => submissionStatus(one, cloud.now()) === 'done');

  // Registered for what `catchUp` does; the empty object adds no detail of its own.
  apps.addDetail((stored) => {
    catchUp(cloud, stored);
    return {};
  });

  const submit = owned(async ({ body }, stored) => {
    const build = releases.of(stored.app.id).builds.find((one) => one.id === body.build_id);
    if (!build) throw notFound();
    // An iOS build sent to 'production' finds no track here and is refused as unfit below.
    const track = tracks[build.platform].find((one) => one === body.track);
    const fit = build.kind === 'build' && build.profile === 'production';
    // The build's readiness depends on the clock too: the same request can be refused now and
    // accepted later.
    if (!track || !fit || buildStatus(build, cloud.now()) !== 'ready') throw new Refusal(400, texts.unfit);
    // The app is unknown to the store, so nothing is submitted. Both branches end in a 409 that
    // tells the client how to go on, and may start the registration on the way.
    if (!storeKnows(cloud, stored, build)) {
      if (build.platform === 'ios') throw missingAppleApp(cloud, stored, build);
      // The request's own choice wins over the setting. With the setting at 'shared' and a
      // credential of 'own', this is false and the person is treated as using their own account.
      const hosted = (body.credential ?? cloud.settings.storeAppMissing) === 'shared';
      // Must come before the throw, which ends the request. The build and track go along with the
      // ask.
      askForCreation(cloud, stored, !hosted, { buildId: build.id, track });
      throw missingPlayApp(cloud, stored, build, hosted);
    }
    return { submission: await told(stored, addSubmission(cloud, stored, build, track)) };
  });

  return {
    'POST /api/apps/:appId/submissions': submit,
    'POST /api/apps/:appId/publish-submissions': submit,
    'GET /api/apps/:appId/submissions': shared(async (_call, stored) => ({
      submissions: await Promise.all(releases.of(stored.app.id).submissions.map((one) => told(stored, one))),
    })),
    'GET /api/apps/:appId/submissions/:id': shared(async ({ params }, stored) => {
      const submission = releases.of(stored.app.id).submissions.find((one) => one.id === params.id);
      if (!submission) throw notFound();
      return { submission: await told(stored, submission) };
    }),
    'GET /api/apps/:appId/appstore/asc-setup': owned((_call, { app }) => {
      const { ascSetup } = releases.of(app.id);
      // The setup has no stored status: it runs until its end time has passed. Null means that
      // none was begun.
      return { task: ascSetup ? { status: cloud.now() < endOf(ascSetup) ? 'running' : 'done' } : null };
    }),
    'GET /api/apps/:appId/play-version': shared(({ query }, stored) => {
      const name = query.get('package') ?? packageOf(stored.app, releases.of(stored.app.id));
      const { liveBefore } = cloud.settings;
      // Counts Android submissions that are done and carry this very package name, so codes from
      // before a rename don't mix in.
      const codes = delivered(stored).flatMap((one) =>
        one.platform === 'android' && one.identifier === name ? [one.versionCode] : [],
      );
      // A version that the settings declare as live beforehand competes with the delivered ones.
      // With delivered codes 7 and 9 and a live code of 12, the answer is 12.
      if (liveBefore?.name === name) codes.push(liveBefore.code);
      // `Math.max` of an empty list would be -Infinity, so an app without versions gets a reason
      // in place of a code.
      return {
        package: name,
        ...(codes.length > 0 ? { version_code: Math.max(...codes) } : { reason: 'no_app' }),
      };
    }),
    'GET /api/apps/:appId/store-versions': shared((_call, stored) => ({
      versions: {
        ios:
          liveReview(appStoreOf(releases.of(stored.app.id)).reviews, cloud.now())?.build.version ??
          cloud.settings.liveBefore?.version,
        android:
          delivered(stored).find((one) => one.track === 'production')?.versionName ??
          cloud.settings.liveBefore?.version,
      },
    })),
    'PATCH /api/apps/:appId/store': owned(({ body }, stored) => {
      // A field absent from the body is left alone, while a blank one clears the stored id.
      if ('asc_app_id' in body) apps.change(stored, { asc_app_id: textOf(body.asc_app_id) || undefined });
      if ('android_package' in body) {
        const name = textOf(body.android_package);
        // At least two parts joined by dots, each starting with a letter: `com.example.app`
        // passes, `app` and `com.1app` don't.
        if (!/^[A-Za-z]\w*(\.[A-Za-z]\w*)+$/.test(name)) throw new Refusal(400, texts.package);
        // The effective name is written along with the chosen one, so the two agree after a
        // change.
        apps.change(stored, { android_package: name, android_package_effective: name });
      }
      return { app: stored.app };
    }),
  };
}

/**
 * Builds the refusal without throwing it. `notified` follows `shared`. The package falls back to
 * the build's identifier while the app has none set.
 */
function missingPlayApp(cloud: Cloud, stored: StoredApp, build: StoredBuild, shared: boolean): Refusal {
  const aab_url = `${buildPages(cloud, stored)}/${build.id}`;
  const data = { package: stored.app.android_package ?? build.identifier, aab_url, shared, notified: shared };
  return new Refusal(409, texts.noPlayApp, { code: 'play_app_missing', data });
}

/** With a shared account, the platform begins to register the app with Apple. */
function missingAppleApp(cloud: Cloud, { app }: StoredApp, build: StoredBuild): Refusal {
  const shared = cloud.settings.storeAppMissing === 'shared';
  if (shared) {
    // The setup is stored as a start and a duration, from which the asc-setup route derives its
    // status. Calling this again replaces the entry and starts the time anew.
    const ascSetup = { at: cloud.now(), takesMs: cloud.settings.submissionMs, buildId: build.id };
    cloud.releases.change(app.id, (release) => Object.assign(release, { ascSetup }));
  }
  // Two suggestions for the store name: an app called Notes yields `Notes` and `Notes App`.
  const names = [app.name, `${app.name} App`];
  const data = { bundle_id: build.identifier, self: !shared, names, sku: app.slug, locale: 'en-US' };
  return new Refusal(409, texts.noAppleApp, { code: 'asc_app_missing', data });
}

const texts = {
  unfit: {
    zh: '只有这个平台已经打好的商店包才能提交',
    en: 'Only a finished store build for this platform can be submitted',
    id: 'Hanya build toko yang sudah selesai untuk platform ini yang bisa dikirim',
  },
  package: {
    zh: '包名要像 com.example.app 这样写',
    en: 'A package name looks like com.example.app',
    id: 'Nama paket ditulis seperti com.example.app',
  },
  noAppleApp: {
    zh: 'App Store Connect 里还没有这个 App',
    en: "This app isn't in App Store Connect yet",
    id: 'Aplikasi ini belum ada di App Store Connect',
  },
  noPlayApp: {
    zh: 'Google Play 里还没有这个 App',
    en: "This app isn't in Google Play yet",
    id: 'Aplikasi ini belum ada di Google Play',
  },
};
