/** When each project's preview was last used, and which project is open. */
export class PreviewRecency {
  readonly #times = new Map<string, number>();
  readonly #now: () => number;
  current?: string;

  constructor(now: () => number = Date.now) {
    this.#now = now;
  }

  touch(projectId: string, makeCurrent = true): void {
    this.#times.set(projectId, this.#now());
    if (makeCurrent) this.current = projectId;
  }

  /** 0: never. */
  usedAt(projectId: string): number {
    return this.#times.get(projectId) ?? 0;
  }

  idleFor(projectId: string): number {
    return this.#now() - this.usedAt(projectId);
  }
}
