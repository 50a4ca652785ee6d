import { type BusyInfo, productBusyError } from '../operations/errors.ts';

/** Products that can't take another turn or endpoint, nor be deleted, at this moment. */
export class BusyProducts {
  readonly #runOf: (productId: string) => BusyInfo | undefined;
  readonly #adding = new Set<string>();

  /** `runOf` tells the turn that runs for the whole product. */
  constructor(runOf: (productId: string) => BusyInfo | undefined) {
    this.#runOf = runOf;
  }

  /** Throws the reason, if there is one. */
  refuse(productId: string): void {
    const run = this.#runOf(productId);
    const isAdding = this.#adding.has(productId);
    if (run || isAdding) throw productBusyError(run, isAdding);
  }

  /** Makes the product's second endpoint. The product is busy until that has ended. */
  async whileAdding<T>(productId: string, add: () => Promise<T>): Promise<T> {
    this.refuse(productId);
    this.#adding.add(productId);
    try {
      return await add();
    } finally {
      this.#adding.delete(productId);
    }
  }
}
