import { asObject } from '../../../../shared/as-object.ts';
import { cutText } from '../../../../shared/text/cut-text.ts';
import type { EndpointState, PreviewError } from '../../state/endpoint.ts';

/** One value that a game offers for tuning. */
export interface TuneItem {
  key: string;
  label: string;
  min: number;
  max: number;
  step: number;
  value: number;
}

/** What a page has said, with every field checked and bounded. */
export type PageMessage =
  | { type: 'error'; error: PreviewError }
  | { type: 'tova:picked'; element: NonNullable<EndpointState['pickedElement']> }
  | { type: 'tova:pick-cancel' | 'tova:painted' | 'tova:no-front-page' }
  | { type: 'tova:opened'; age: number }
  | { type: 'tova:nav'; path: string }
  | { type: 'tova:refused'; status: number }
  | { type: 'tova:top-color'; color: string }
  | { type: 'tova-tune:schema'; items: TuneItem[] };

const mostTuneItems = 40;

const text = (value: unknown, max: number) => (typeof value === 'string' ? cutText(value, max) : '');
const line = (value: unknown, max: number) => text(value, max).replace(/[\r\n]+/g, ' ');
const isNumber = (value: unknown): value is number => Number.isFinite(value);

/** A page runs whatever code its product holds, so nothing in its messages is taken on trust. */
export function readPageMessage(data: unknown): PageMessage | undefined {
  const fields = asObject(data) ?? {};
  if (fields.source === 'tova-preview') return readError(fields);
  const { type } = fields;
  switch (type) {
    case 'tova:pick-cancel':
    case 'tova:painted':
    case 'tova:no-front-page':
      return { type };
    case 'tova:picked':
      return { type, element: readElement(fields) };
    case 'tova:opened':
      return isNumber(fields.age) ? { type, age: fields.age } : undefined;
    case 'tova:nav':
      return typeof fields.path === 'string' ? { type, path: line(fields.path, 300) } : undefined;
    case 'tova:refused':
      return isNumber(fields.status) ? { type, status: fields.status } : undefined;
    case 'tova:top-color':
      return { type, color: line(fields.color, 64) };
    case 'tova-tune:schema':
      return Array.isArray(fields.items) ? { type, items: readTuneItems(fields.items) } : undefined;
    default:
      return undefined;
  }
}

function readError(fields: Record<string, unknown>): PageMessage | undefined {
  const message = text(fields.message, 2000);
  const error = { path: line(fields.path, 300) || '/', kind: line(fields.kind, 40) || 'error', message };
  return message.trim() ? { type: 'error', error } : undefined;
}

const readElement = (fields: Record<string, unknown>) => ({
  tag: line(fields.tag, 40),
  text: line(fields.text, 160),
  path: line(fields.path, 300),
  heading: line(fields.heading, 80),
  page: line(fields.page, 300) || '/',
});

function readTuneItems(offered: unknown[]): TuneItem[] {
  const items = new Map<string, TuneItem>();
  for (const item of offered.slice(0, mostTuneItems)) {
    const { key, label, min, max, step, value } = asObject(item) ?? {};
    if (typeof key !== 'string' || !/^\w{1,64}$/.test(key)) continue;
    if (!isNumber(min) || !isNumber(max) || !isNumber(step) || !isNumber(value)) continue;
    if (min < max && step > 0) items.set(key, { key, label: line(label, 60) || key, min, max, step, value });
  }
  return [...items.values()];
}
