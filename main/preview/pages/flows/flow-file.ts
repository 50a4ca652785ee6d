import { isJsonObject } from '../../../../shared/as-object.ts';

export type Expectation =
  | { type: 'expectText'; selector: string; value: string }
  | { type: 'expectValue'; selector: string; value: string }
  | { type: 'expectCount'; selector: string; count: number };

export type FlowStep =
  | { type: 'fill'; selector: string; value: string }
  | { type: 'click'; selector: string }
  | { type: 'reload' }
  | Expectation;

/** A short scripted use of one page. */
export interface AcceptanceFlow {
  name: string;
  /** Within the preview. */
  path: string;
  steps: FlowStep[];
}

const fileLength = 40_000;

/** The flows of a project's file; nothing when it is not as agreed. */
export function readFlows(text: string): AcceptanceFlow[] | undefined {
  if (text.length > fileLength) return undefined;
  try {
    return readList(JSON.parse(text)?.flows, 5, readFlow);
  } catch {
    return undefined;
  }
}

function readFlow(value: unknown): AcceptanceFlow | undefined {
  if (!isJsonObject(value)) return undefined;
  const { name, path = '/', steps: given } = value;
  const steps = readList(given, 20, readStep);
  if (!isText(name, 1, 100) || !isText(path, 1, 300) || !/^\/(?!\/)/.test(path)) return undefined;
  return steps?.some(isExpectation) ? { name, path, steps } : undefined;
}

function readStep(value: unknown): FlowStep | undefined {
  if (!isJsonObject(value)) return undefined;
  const { type, value: text, count } = value;
  const selector = value.selector ?? (type === 'expectText' ? 'body' : undefined);
  if (type === 'reload') return { type };
  if (!isText(selector, 1, 300)) return undefined;
  if (type === 'click') return { type, selector };
  if (type === 'expectCount') return isCount(count) ? { type, selector, count } : undefined;
  if (type !== 'fill' && type !== 'expectText' && type !== 'expectValue') return undefined;
  return isText(text, 0, 2000) ? { type, selector, value: text } : undefined;
}

const isExpectation = (step: FlowStep): step is Expectation => step.type.startsWith('expect');

/** One to `most` items, all of them as they should be. */
function readList<Item>(
  value: unknown,
  most: number,
  read: (value: unknown) => Item | undefined,
): Item[] | undefined {
  if (!Array.isArray(value) || value.length < 1 || value.length > most) return undefined;
  const items = value.map(read).filter((item) => item !== undefined);
  return items.length === value.length ? items : undefined;
}

const isText = (value: unknown, least: number, most: number): value is string =>
  typeof value === 'string' && value.length >= least && value.length <= most;
const isCount = (value: unknown): value is number =>
  typeof value === 'number' && Number.isInteger(value) && value >= 0 && value <= 1000;
