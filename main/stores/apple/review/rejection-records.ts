import { listOf } from '../../../../common/formats/json-shape.ts';
import { decodeXml } from '../../../../common/formats/xml-text.ts';
import { fieldOf, textOrEmpty } from '../../../../shared/as-object.ts';
import type { ReviewRejection } from '../../../../shared/bridge/areas/release/app-store.ts';

export const listIn = (record: unknown, name: string): unknown[] => listOf(fieldOf(record, name));
export const idOf = (resource: unknown): string => textOrEmpty(fieldOf(resource, 'id'));

const attribute = (resource: unknown, name: string) =>
  textOrEmpty(fieldOf(fieldOf(resource, 'attributes'), name));
const timeOf = (resource: unknown, name: string) => Date.parse(attribute(resource, name)) || 0;

export const newestFirst = (resources: unknown[], date: string): unknown[] =>
  resources.toSorted((a, b) => timeOf(b, date) - timeOf(a, date));

/** The one with open issues, else the last that was sent. */
export function pickReviewSubmission(submissions: unknown[]): string | null {
  const ordered = newestFirst(submissions, 'submittedDate');
  const picked =
    ordered.find((one) => attribute(one, 'state') === 'UNRESOLVED_ISSUES') ??
    ordered.find((one) => timeOf(one, 'submittedDate') > 0);
  return idOf(picked) || null;
}

const rejectionIds = (message: unknown) =>
  listIn(fieldOf(fieldOf(message, 'relationships'), 'rejections'), 'data').map(idOf);

export function parseRejectionMessages(messages: unknown[], included: unknown[]): ReviewRejection {
  const ordered = newestFirst(messages, 'createdDate');
  const message =
    ordered.find((one) => rejectionIds(one).length > 0) ??
    ordered.find((one) => attribute(one, 'messageBody').trim());
  if (!message) return { status: 'none' };
  const named = rejectionIds(message);
  const reasons = included
    .filter((one) => fieldOf(one, 'type') === 'reviewRejections' && named.includes(idOf(one)))
    .flatMap((rejection) => listIn(fieldOf(rejection, 'attributes'), 'reasons'))
    .map((reason) => ({
      section: textOrEmpty(fieldOf(reason, 'reasonSection')),
      description: textOrEmpty(fieldOf(reason, 'reasonDescription')),
    }))
    .filter(({ section, description }) => section || description);
  const at = attribute(message, 'createdDate') || null;
  return { status: 'ok', at, text: withoutMarkup(attribute(message, 'messageBody')), reasons };
}

/** Keeps paragraphs, list items and the addresses of links, which a reviewer's message often points to. */
function withoutMarkup(body: string): string {
  const text = body
    .replace(/<a\s[^<>]*?href="(https?:[^"<>]+)"[^<>]*>([^<]*)<\/a>/gi, (_link, url, words) =>
      words.trim() === url ? url : `${words} (${url})`,
    )
    .replace(/<br\s*\/?>\n?|<\/div>/gi, '\n')
    .replace(/<\/(p|h\d|ul|ol)>/gi, '\n\n')
    .replace(/\n?<li(\s[^<>]*)?>/gi, '\n- ')
    .replace(/<\/?[a-z][a-z\d]*(\s[^<>]*)?\/?>/gi, '')
    .replaceAll('&nbsp;', ' ');
  return decodeXml(text)
    .replaceAll('\r\n', '\n')
    .replace(/\n{3,}/g, '\n\n')
    .trim();
}
