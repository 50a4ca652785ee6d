/** How a member of the bridge is declared once: the page's function, the channel, what travels and what comes back. */

/** Values that reach the handler as separate arguments. */
export class Apart<Values extends readonly unknown[]> {
  readonly values: Values;
  constructor(values: Values) {
    this.values = values;
  }
}
export const apart = <Values extends readonly unknown[]>(...values: Values) => new Apart(values);

interface Sending<Params extends readonly unknown[], Sent> {
  readonly channel: string;
  /** Turns the page's arguments into what the handler receives. */
  readonly send: (...params: Params) => Sent;
}

export interface BridgeRequest<Params extends readonly unknown[], Sent, Answer>
  extends Sending<Params, Sent> {
  readonly kind: 'request';
  /** Only a type: there is never a value here. */
  readonly answer?: Answer;
}

/** The page neither waits for an answer nor hears of a failure. */
export interface BridgeNotice<Params extends readonly unknown[], Sent> extends Sending<Params, Sent> {
  readonly kind: 'notice';
}

export interface BridgeEvent<Payload> {
  readonly kind: 'event';
  readonly channel: string;
  /** Only a type: there is never a value here. */
  readonly payload?: Payload;
}

export type AnyRequest = BridgeRequest<never[], unknown, unknown> | BridgeNotice<never[], unknown>;
export type AnyEvent = BridgeEvent<unknown>;

interface Declared<Params extends readonly unknown[], Sent> {
  answers<Answer>(): BridgeRequest<Params, Sent, Answer>;
  unanswered(): BridgeNotice<Params, Sent>;
}

/** A parameter with a default needs its type written out: here it would be inferred as `unknown`. */
export function request(channel: string): Declared<[], Apart<[]>>;
export function request<Params extends readonly unknown[], Sent>(
  channel: string,
  send: (...params: Params) => Sent,
): Declared<Params, Sent>;
export function request(channel: string, send: (...params: never[]) => unknown = () => apart()) {
  return {
    answers: () => ({ kind: 'request', channel, send }),
    unanswered: () => ({ kind: 'notice', channel, send }),
  };
}

export const event = <Payload>(channel: string): BridgeEvent<Payload> => ({ kind: 'event', channel });

/** The arguments of a handler, behind the asking page. */
export type SentArguments<Request> = Request extends { send: (...params: never[]) => infer Sent }
  ? [Sent] extends [Apart<infer Values>]
    ? [...Values]
    : [Sent]
  : never;

export type AnswerOf<Request> =
  Request extends BridgeRequest<never[], unknown, infer Answer> ? Answer : undefined;
export type PayloadOf<Event> = Event extends BridgeEvent<infer Payload> ? Payload : never;

/** A member as the page sees it. */
export type PageMember<Member> =
  Member extends BridgeRequest<infer Params, unknown, infer Answer>
    ? (...params: Params) => Promise<Answer>
    : Member extends BridgeNotice<infer Params, unknown>
      ? (...params: Params) => void
      : Member extends BridgeEvent<infer Payload>
        ? (listener: (payload: Payload) => void) => () => void
        : never;

/** What the handler receives when the page passes these arguments. */
export function sentArguments(request: AnyRequest, params: readonly unknown[]): readonly unknown[] {
  const sent = request.send(...(params as never[]));
  return sent instanceof Apart ? sent.values : [sent];
}
