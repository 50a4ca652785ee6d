/*
 * Answers three reads that build on each other: an app's submissions, the thread of one submission
 * and the messages of that thread. Only the first asks `apple.reviewsOf`; it notes the rejections
 * in a map from which the other two answer. A submission must therefore have been listed before
 * its thread can be found.
 */
import { json } from '../../../cloud/http/router.ts';
import { html } from '../../../cloud/pages/html.ts';
import type { ToldReview } from '../../../cloud/stores/app-store/told-reviews.ts';
import type { Apple, Pages } from '../apple.ts';

/** An app's submissions and what the reviewers wrote. A rejected one has one thread with one message, all of one id. */
export function resolutionCenter(apple: Apple): Pages {
  const rejections = new Map<string, ToldReview['rejection']>();

  return async ({ url: { pathname, searchParams } }) => {
    if (pathname === '/iris/v1/reviewSubmissions') {
      const reviews = await apple.reviewsOf(searchParams.get('filter[app]') ?? '');
      // Reviews without a rejection are noted too, so that an earlier rejection under the same id
      // doesn't linger.
      for (const { id, rejection } of reviews) rejections.set(id, rejection);
      return json({
        data: reviews.map(({ id, state, submittedDate }) => ({ id, attributes: { state, submittedDate } })),
      });
    }
    const thread = /^\/iris\/v1\/resolutionCenterThreads\/(.+)\/resolutionCenterMessages$/.exec(
      pathname,
    )?.[1];
    if (!thread && pathname !== '/iris/v1/resolutionCenterThreads') return undefined;
    const id = thread ?? searchParams.get('filter[reviewSubmission]') ?? '';
    const rejection = rejections.get(id);
    // An id that wasn't listed and one that wasn't rejected look alike: an empty list, not an
    // error.
    if (!rejection) return json({ data: [] });
    return json(
      thread ? messages(id, rejection) : { data: [{ id, attributes: { createdDate: rejection.at } }] },
    );
  };
}

function messages(id: string, { at, text, reasons }: NonNullable<ToldReview['rejection']>) {
  // The line breaks are replaced after `html` has done its work, so that the `<br>` tags stay
  // tags.
  const attributes = { createdDate: at, messageBody: html`${text}`.text.replaceAll('\n', '<br>') };
  const told = reasons.map(({ section, description }) => ({
    reasonSection: section,
    reasonDescription: description,
  }));
  return {
    data: [{ id, attributes, relationships: { rejections: { data: [{ id }] } } }],
    included: [{ type: 'reviewRejections', id, attributes: { reasons: told } }],
  };
}
