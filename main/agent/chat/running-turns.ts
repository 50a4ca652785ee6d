import type { UserMessage } from '../../../shared/records/chat-message.ts';
import { AppError } from '../../operations/errors.ts';
import { newMessage } from '../conversation/new-message.ts';

/** Whoever takes messages while working. */
interface Listener {
  steer(id: string, text: string): void;
  unsteer(id: string): boolean;
}

/** A turn from the moment its message arrives, which is well before the model hears of it. */
export class RunningTurn {
  readonly #stop = new AbortController();
  readonly stopped = this.#stop.signal;
  /** Settles once the project is free again. */
  readonly ended: Promise<void>;
  #steers: UserMessage[] | undefined = [];
  #listener?: Listener;

  constructor(ended: Promise<void>) {
    this.ended = ended;
  }

  stop(): void {
    this.#stop.abort();
  }

  /** null: too late for this turn. */
  steer(text: string): UserMessage | null {
    if (!this.#steers) return null;
    const message: UserMessage = { ...newMessage('user', text), steer: 'pending' };
    this.#steers.push(message);
    this.#listener?.steer(message.id, text);
    return message;
  }

  unsteer(id: string): boolean {
    const waiting = this.#inState('pending').some((message) => message.id === id);
    if (!waiting || this.#listener?.unsteer(id) === false) return false;
    this.#steers = this.#steers?.filter((message) => message.id !== id);
    return true;
  }

  unsteerAll(): void {
    for (const { id } of this.#inState('pending')) this.unsteer(id);
  }

  /** The listener gets what has waited so far and what comes while it works; what it didn't take waits on here. */
  async whileListening<T>(listener: Listener, work: () => Promise<T>): Promise<T> {
    for (const { id, text } of this.#inState('pending')) listener.steer(id, text);
    this.#listener = listener;
    try {
      return await work();
    } finally {
      this.#listener = undefined;
      for (const { id } of this.#inState('pending')) listener.unsteer(id);
    }
  }

  markDelivered(ids: readonly string[]): void {
    this.#steers = this.#steers?.map((one) => (ids.includes(one.id) ? { ...one, steer: 'delivered' } : one));
  }

  delivered(): UserMessage[] {
    return this.#inState('delivered');
  }

  /** Takes no more messages, and answers the texts that the model never got. */
  close(): string[] {
    const leftover = this.#inState('pending').map(({ text }) => text);
    this.#steers = undefined;
    return leftover;
  }

  #inState(state: UserMessage['steer']): UserMessage[] {
    return this.#steers?.filter(({ steer }) => steer === state) ?? [];
  }
}

/** The projects that are being worked on: one turn, or one change of the past, at a time for each. */
export class RunningTurns {
  readonly #turns = new Map<string, RunningTurn>();

  readonly isBusy = (projectId: string): boolean => this.#turns.has(projectId);
  readonly anyBusy = (): boolean => this.#turns.size > 0;
  readonly busyProjects = (): string[] => [...this.#turns.keys()];

  of(projectId: string): RunningTurn | undefined {
    return this.#turns.get(projectId);
  }

  /** Reserves the project before the first wait. */
  async run<T>(projectId: string, work: (turn: RunningTurn) => Promise<T>): Promise<T> {
    if (this.isBusy(projectId)) throw new AppError('chat.busyEdit');
    const end = Promise.withResolvers<void>();
    const turn = new RunningTurn(end.promise);
    this.#turns.set(projectId, turn);
    try {
      return await work(turn);
    } finally {
      this.#turns.delete(projectId);
      end.resolve();
    }
  }

  /** For work that no turn may run beside, and that takes no messages. */
  exclude<T>(projectId: string, work: () => Promise<T>): Promise<T> {
    return this.run(projectId, (turn) => {
      turn.close();
      return work();
    });
  }

  stopAll(): void {
    for (const turn of this.#turns.values()) turn.stop();
  }
}
