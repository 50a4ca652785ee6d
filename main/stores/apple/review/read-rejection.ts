import { parseJson } from '../../../../common/formats/json-text.ts';
import { sourceOf } from '../../../../common/source-of.ts';
import { fieldOf, textOrEmpty } from '../../../../shared/as-object.ts';
import type { ReviewRejection } from '../../../../shared/bridge/areas/release/app-store.ts';
import { messageOf } from '../../../operations/errors.ts';
import { serviceHosts } from '../../../settings/service-hosts.ts';
import { connectUrl, connectWindow, reachPage } from '../connect/connect-window.ts';
import type { SiteDriver } from '../site-driver.ts';
import { type Sites, WindowClosedError } from '../sites.ts';
import {
  idOf,
  listIn,
  newestFirst,
  parseRejectionMessages,
  pickReviewSubmission,
} from './rejection-records.ts';

interface IrisAnswer {
  /** 0 when the request itself failed. */
  status: number;
  /** `undefined` when it is no JSON. */
  body: unknown;
}

/**
 * No API key may read what the reviewers wrote, so a hidden window asks as App Store Connect's own page does. Only
 * with `login` is it shown for signing in. Never fails.
 */
export async function readReviewRejection(
  sites: Sites,
  ascAppId: string,
  login: boolean,
): Promise<ReviewRejection> {
  try {
    return await sites.inWindow<ReviewRejection>({ ...connectWindow, hidden: true }, async (page) => {
      const script = sourceOf(probe, serviceHosts.appStoreConnect, serviceHosts.appleSignIn);
      if (login) {
        if (!(await reachPage(page, connectUrl('/apps'), () => page.js(script)))) return { status: 'login' };
      } else {
        await page.load(connectUrl('/apps'));
        const answer = await page.until(script, (found) => found !== 'wait', 45_000, 1000);
        if (answer === 'wait') return { status: 'error', message: 'timeout' };
        if (answer === 'login') return { status: 'login' };
      }
      if (page.window.visible) await page.hide();
      await page.pause(1500);
      return findRejection((path) => irisGet(page, path), encodeURIComponent(ascAppId));
    });
  } catch (error) {
    return error instanceof WindowClosedError
      ? { status: 'login' }
      : { status: 'error', message: messageOf(error) };
  }
}

async function findRejection(
  get: (path: string) => Promise<IrisAnswer>,
  app: string,
): Promise<ReviewRejection> {
  let submissions = await get(`reviewSubmissions?filter[app]=${app}&filter[platform]=IOS&limit=20`);
  if ([400, 404].includes(submissions.status))
    submissions = await get(`apps/${app}/reviewSubmissions?limit=20`);
  if (!isRead(submissions)) return troubleOf(submissions);
  const submission = pickReviewSubmission(listIn(submissions.body, 'data'));
  if (!submission) return { status: 'none' };

  const threads = await get(
    `resolutionCenterThreads?filter[reviewSubmission]=${encodeURIComponent(submission)}&limit=10`,
  );
  if (!isRead(threads)) return troubleOf(threads);
  for (const thread of newestFirst(listIn(threads.body, 'data'), 'createdDate')) {
    const messages = await get(
      `resolutionCenterThreads/${encodeURIComponent(idOf(thread))}/resolutionCenterMessages?include=rejections&limit=50`,
    );
    if (!isRead(messages)) continue;
    const found = parseRejectionMessages(listIn(messages.body, 'data'), listIn(messages.body, 'included'));
    if (found.status === 'ok') return found;
  }
  return { status: 'none' };
}

const isRead = ({ status, body }: IrisAnswer) => status === 200 && body !== undefined;

/** Status 200 without JSON is the sign-in page. */
const troubleOf = ({ status }: IrisAnswer): ReviewRejection =>
  [200, 401, 403].includes(status)
    ? { status: 'login' }
    : { status: 'error', message: `App Store Connect ${status}` };

async function irisGet(page: SiteDriver, path: string): Promise<IrisAnswer> {
  const answer = parseJson(await page.js(sourceOf(fetchResource, `/iris/v1/${path}`)));
  return { status: Number(fieldOf(answer, 's') ?? 0), body: parseJson(textOrEmpty(fieldOf(answer, 't'))) };
}

// These two run in the page.

function probe(connectOrigin: string, signInOrigin: string): string {
  if (location.origin === signInOrigin || location.pathname.includes('/login')) return 'login';
  return location.origin === connectOrigin && document.readyState === 'complete' ? 'ready' : 'wait';
}

async function fetchResource(path: string): Promise<string> {
  const response = await fetch(path, { credentials: 'include', headers: { accept: 'application/json' } });
  return JSON.stringify({ s: response.status, t: await response.text() });
}
