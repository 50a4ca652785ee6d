import type { UserMessage } from '../../../shared/records/chat-message.ts';
import { AppError } from '../../operations/errors.ts';
import { newMessage } from '../conversation/new-message.ts';

/** A turn from the moment its message arrives, which is well before the model hears of it. */
export class RunningTurn {
  readonly #stop = new AbortController();
  readonly stopped = this.#stop.signal;
  /** Settles once the project is free again. */
  readonly ended: Promise<void>;
  /** What was said to it and the model hasn't heard; nothing once it is too late for that. */
  #waiting: UserMessage[] | undefined = [];
  /** What the model has heard of it. */
  readonly delivered: UserMessage[] = [];

  constructor(ended: Promise<void>) {
    this.ended = ended;
  }

  stop(): void {
    this.#stop.abort();
  }

  /** null: too late for this turn. */
  steer(text: string): UserMessage | null {
    if (!this.#waiting) return null;
    const message: UserMessage = { ...newMessage('user', text), steer: 'pending' };
    this.#waiting.push(message);
    return message;
  }

  /** False when the model has heard it already. */
  unsteer(id: string): boolean {
    const at = this.#waiting?.findIndex((message) => message.id === id) ?? -1;
    if (at >= 0) this.#waiting?.splice(at, 1);
    return at >= 0;
  }

  unsteerAll(): void {
    this.#waiting?.splice(0);
  }

  /** For the model, before its next step. */
  takeSteers(): UserMessage[] {
    const said = this.#waiting?.splice(0) ?? [];
    this.delivered.push(...said.map((message) => ({ ...message, steer: 'delivered' as const })));
    return said;
  }

  /** Takes no more messages, and answers the texts that the model never got. */
  close(): string[] {
    const leftover = this.#waiting?.map(({ text }) => text) ?? [];
    this.#waiting = undefined;
    return leftover;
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

  /** Answers once all projects are free again. */
  async stopAll(): Promise<void> {
    const turns = [...this.#turns.values()];
    for (const turn of turns) turn.stop();
    await Promise.all(turns.map(({ ended }) => ended));
  }
}
