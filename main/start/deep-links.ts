const linkIn = (args: readonly string[]) => args.find((arg) => arg.startsWith('velmora://'));

/** Addresses of the `velmora` scheme, collected from the first moment and handed over once somebody can open them. */
export class DeepLinks {
  readonly #waiting: string[] = [];
  #open: ((url: string) => void) | undefined;

  /** The arguments of a start: this one's, or those that a second one left with us. */
  take(args: readonly string[]): void {
    const url = linkIn(args);
    if (url === undefined) return;
    if (this.#open) this.#open(url);
    else this.#waiting.push(url);
  }

  deliverTo(open: (url: string) => void): void {
    this.#open = open;
    for (const url of this.#waiting.splice(0)) open(url);
  }
}
