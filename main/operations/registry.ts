import type { Asker } from '../../desktop/windows.ts';
import {
  type AnswerOf,
  type AnyRequest,
  type BridgeRequest,
  type SentArguments,
  sentArguments,
} from '../../shared/bridge/contract.ts';
import { bridgeMembers } from '../../shared/bridge/index.ts';
import { inPlainWords, isForUser, messageOf, UserError } from './errors.ts';
import { type EventProps, trackedEvent } from './tracked.ts';

/** What the registry tells about the operations; filled by usage events and error reports. */
export interface OperationObserver {
  track(name: string, props: EventProps): void;
  worthReporting(error: unknown): boolean;
  report(error: unknown, context: { channel: string }): void;
}

export type Operation<Request> = (
  sender: Asker,
  ...args: SentArguments<Request>
) => AnswerOf<Request> | Promise<AnswerOf<Request>>;

/** How every room offers its operations to the window. */
export type RegisterHandler = <Request extends AnyRequest>(
  request: Request,
  operation: Operation<Request>,
) => void;

interface Stored {
  run(sender: Asker, ...args: unknown[]): unknown;
  observed: boolean;
}

/** Stands for the page in calls from within the main process. */
const detachedSender: Asker = { closed: true, push: () => {} };

export class OperationRegistry {
  readonly #observer: OperationObserver;
  readonly #now: () => number;
  readonly #operations = new Map<string, Stored>();
  #running = 0;

  constructor(observer: OperationObserver, now: () => number = () => performance.now()) {
    this.#observer = observer;
    this.#now = now;
  }

  /** Somebody waits for an answer. Operations about the shell itself don't count. */
  get working(): boolean {
    return this.#running > 0;
  }

  readonly registerHandler: RegisterHandler = (request, operation) => this.#add(request, operation, true);

  /** For operations about the shell itself: never counted, never reported, not callable from within. */
  readonly registerDirect: RegisterHandler = (request, operation) => this.#add(request, operation, false);

  #add<Request extends AnyRequest>(request: Request, operation: Operation<Request>, observed: boolean) {
    if (this.#operations.has(request.channel)) throw new Error(`${request.channel} has a handler already`);
    // The contract has checked what the operation takes; the map holds operations of every form.
    this.#operations.set(request.channel, { run: operation as unknown as Stored['run'], observed });
  }

  /** Calls an operation from within the main process, in the form in which its arguments travel. */
  async invokeHandler(channel: string, ...args: unknown[]): Promise<unknown> {
    const operation = this.#operations.get(channel);
    if (!operation?.observed) throw new Error(`这个版本的澄舟还不支持这件事(${channel})`);
    return this.#carryOut(operation, detachedSender, args);
  }

  /** As `invokeHandler`, with the arguments and the answer of the bridge's member. */
  call<Params extends readonly unknown[], Answer>(
    request: BridgeRequest<Params, unknown, Answer> & AnyRequest,
    ...params: Params
  ): Promise<Answer> {
    // The operation was registered under the same contract.
    return this.invokeHandler(request.channel, ...sentArguments(request, params)) as Promise<Answer>;
  }

  /** Answers a call of the page: a member of the bridge with its arguments as given. */
  async answer(member: string, params: readonly unknown[], sender: Asker): Promise<unknown> {
    const request = Object.hasOwn(bridgeMembers, member)
      ? bridgeMembers[member as keyof typeof bridgeMembers]
      : undefined;
    if (!request || request.kind === 'event') throw new Error(`velmora has no operation "${member}"`);
    try {
      return await this.#run(request.channel, sentArguments(request, params), sender);
    } catch (error) {
      throw crossing(request.channel, error);
    }
  }

  async #run(channel: string, args: readonly unknown[], sender: Asker): Promise<unknown> {
    const operation = this.#operations.get(channel);
    if (!operation) throw new Error(`${channel} has no handler`);
    if (!operation.observed) return operation.run(sender, ...args);
    const start = this.#now();
    const track = (ok: boolean) => {
      try {
        const event = trackedEvent(channel, args);
        if (event)
          this.#observer.track(event.name, { ...event.props, ok, ms: Math.round(this.#now() - start) });
      } catch (error) {
        console.warn(`[operations] ${channel} could not be counted:`, error);
      }
    };
    try {
      const answer = await this.#carryOut(operation, sender, args);
      track(true);
      return answer;
    } catch (error) {
      track(false);
      if (this.#observer.worthReporting(error)) this.#observer.report(error, { channel });
      throw error;
    }
  }

  async #carryOut({ run }: Stored, sender: Asker, args: readonly unknown[]): Promise<unknown> {
    this.#running += 1;
    try {
      return await run(sender, ...args);
    } finally {
      this.#running -= 1;
    }
  }

  /** The requests of the contract that nobody answers. */
  missing(): string[] {
    const channels = Object.values(bridgeMembers).flatMap((member) =>
      member.kind === 'event' ? [] : [member.channel],
    );
    return [...new Set(channels)].filter((channel) => !this.#operations.has(channel));
  }
}

/** An error as the page receives it: its channel before the message, and whether that is written for the user. */
function crossing(channel: string, failure: unknown): Error {
  const error = inPlainWords(failure);
  const message = `Error invoking remote method '${channel}': ${messageOf(error)}`;
  return isForUser(error) ? new UserError(message) : new Error(message);
}
