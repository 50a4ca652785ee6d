import type { AnswerShape } from './answer-shape.ts';

/**
 * A signed call to the cloud; resolves with the parsed answer. A call that names no type has none to read. What goes
 * to the window as it comes needs a shape: an answer of another form is an error here, and would crash a view there.
 */
export type CloudRequest = <Answer = void>(
  path: string,
  init?: CloudRequestInit,
  shape?: AnswerShape<Answer>,
) => Promise<Answer>;

export interface CloudRequestInit {
  method?: string;
  headers?: Record<string, string>;
  body?: string;
  signal?: AbortSignal;
}

/** A path of the cloud: what is filled in stays one segment, or one value of the query. */
export const at = (texts: TemplateStringsArray, ...values: (string | number)[]): string =>
  String.raw({ raw: texts }, ...values.map((value) => encodeURIComponent(value)));

type Sending = (body?: object) => CloudRequestInit;
const sending =
  (method: string): Sending =>
  (body) => ({ method, body: body && JSON.stringify(body) });

export const post = sending('POST');
export const put = sending('PUT');
export const patch = sending('PATCH');
export const remove = sending('DELETE');
