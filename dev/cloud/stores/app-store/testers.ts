import type { TestflightTester } from '../../../../shared/bridge/areas/release/app-store.ts';
import { isEmail } from '../../accounts/accounts.ts';
import type { StoredApp } from '../../apps.ts';
import { buildPages } from '../../builds/build-pages.ts';
import { submissionAt } from '../../builds/progress.ts';
import type { Cloud } from '../../cloud.ts';
import type { Spoken } from '../../http/language.ts';
import type { Routes } from '../../http/router.ts';
import { upToDate } from '../catch-up.ts';
import { invitationTo } from '../play/tester-pool.ts';
import type { PublicPages } from '../public-pages.ts';

/** An app's TestFlight testers. Nobody can install from here, so a setting says how far all of them have come. */
export function testers(cloud: Cloud, pages: PublicPages): Routes {
  const { releases } = cloud;
  const { owned } = upToDate(cloud);
  const listOf = ({ app }: StoredApp): TestflightTester[] =>
    releases.of(app.id).testers.map((email) => ({ email, state: cloud.settings.testerState }));

  /** Answers how many were written to: nobody before a build is ready for them. */
  async function invite(stored: StoredApp, emails: string[], locale: Spoken): Promise<number> {
    const link = await pages.addressOf(stored, 'testflight');
    const isReady = releases
      .of(stored.app.id)
      .submissions.map((one) => submissionAt(one, cloud.now(), buildPages(cloud, stored), link))
      .some(({ testflight }) => testflight?.stage === 'ready');
    if (!isReady) return 0;
    for (const to of emails)
      cloud.mailbox.send({ to, subject: invitationTo(stored.app.name)[locale], text: link });
    return emails.length;
  }

  return {
    'GET /api/apps/:appId/testflight-testers': owned((_call, stored, user) => {
      const list = listOf(stored);
      return { testers: list, suggest: list.length === 0 ? user.email : undefined };
    }),
    'POST /api/apps/:appId/testflight-testers': owned(async ({ body, locale }, stored) => {
      const known = releases.of(stored.app.id).testers;
      if (body.notify === true) return { mailed: await invite(stored, known, locale) };
      const words = wordsOf(body.emails);
      const skipped = words.filter((word) => known.includes(word));
      const added = words.filter((word) => isEmail(word) && !known.includes(word));
      releases.change(stored.app.id, (release) => release.testers.push(...added));
      const bad = words.filter((word) => !isEmail(word));
      return {
        testers: listOf(stored),
        ...(cloud.settings.testerState === 'invited'
          ? { added: [], invited: added }
          : { added, invited: [] }),
        skipped,
        bad,
        mailed: await invite(stored, added, locale),
      };
    }),
    'DELETE /api/apps/:appId/testflight-testers': owned(({ query }, stored) => {
      releases.change(stored.app.id, (release) => {
        release.testers = release.testers.filter((email) => email !== query.get('email')?.toLowerCase());
      });
      return { testers: listOf(stored) };
    }),
  };
}

/** Of a list or of a text as it was typed. */
function wordsOf(emails: unknown): string[] {
  const typed = [emails].flat().join(' ').toLowerCase();
  return [...new Set(typed.split(/[\s,;，；、]+/).filter(Boolean))];
}
