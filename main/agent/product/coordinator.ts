import { randomUUID } from 'node:crypto';
import type { ProductRunResult, SendTurnResult } from '../../../shared/bridge/areas/chat.ts';
import { isInScope, type ProductGroup, sideOf } from '../../../shared/products/products.ts';
import type { ProductScope } from '../../../shared/records/chat-message.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import { AppError, type BusyInfo, messageOf, productBusyError } from '../../operations/errors.ts';
import { appText } from '../../settings/language.ts';

interface Run extends BusyInfo {
  stop: AbortController;
  /** The endpoint whose turn runs. */
  current?: string;
}

/** One message to a product. */
export interface ProductMessage {
  /** Settles which endpoints it is for; the product is reserved meanwhile. */
  scope(stopped: AbortSignal): Promise<ProductScope>;
  turn(endpoint: ProjectRecord, run: { turnId: string; scope: ProductScope }): Promise<SendTurnResult>;
}

/** Runs a message as one turn for each endpoint, the website first, and never two messages of a product at once. */
export class ProductCoordinator {
  readonly #runs = new Map<string, Run>();

  info(productId: string): BusyInfo | undefined {
    return this.#runs.get(productId);
  }

  refuseBusy(productId: string): void {
    if (this.#runs.has(productId)) throw productBusyError(this.info(productId));
  }

  isCancelled(productId: string): boolean {
    return this.#runs.get(productId)?.stop.signal.aborted ?? false;
  }

  abort(productId: string, cancelTurn: (projectId: string) => void): void {
    const run = this.#runs.get(productId);
    run?.stop.abort();
    if (run?.current) cancelTurn(run.current);
  }

  async run(
    group: ProductGroup,
    message: ProductMessage,
  ): Promise<ProductRunResult & { scope: ProductScope }> {
    this.refuseBusy(group.id);
    const run: Run = { startedAt: Date.now(), stop: new AbortController() };
    this.#runs.set(group.id, run);
    try {
      const scope = await message.scope(run.stop.signal);
      if (run.stop.signal.aborted) return { turns: [], error: appText('err.productStopped'), scope };
      const targets = group.endpoints.filter((one) => isInScope(scope, one));
      if (targets.length === 0) throw new AppError('err.noTarget');
      const turnId = randomUUID();
      return { ...(await runEach(targets, run, (one) => message.turn(one, { turnId, scope }))), scope };
    } finally {
      this.#runs.delete(group.id);
    }
  }
}

async function runEach(
  targets: readonly ProjectRecord[],
  run: Run,
  turn: (endpoint: ProjectRecord) => Promise<SendTurnResult>,
): Promise<ProductRunResult> {
  const turns: ProductRunResult['turns'] = [];
  try {
    for (const endpoint of targets) {
      run.current = endpoint.id;
      run.mode = sideOf(endpoint);
      const result = await turn(endpoint);
      turns.push({ projectId: endpoint.id, result });
      if (result.reply.turnOutcome === 'error') return { turns, error: appText('err.endpointFailed') };
      if (run.stop.signal.aborted || waitsForPerson(result)) break;
    }
    return { turns };
  } catch (error) {
    return { turns, error: messageOf(error) };
  }
}

const waitsForPerson = ({ aborted, leftover, reply }: SendTurnResult) =>
  Boolean(aborted || leftover.length > 0 || reply.ask || reply.action || reply.brief);
