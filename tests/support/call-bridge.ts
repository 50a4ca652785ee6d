import type { Page } from 'playwright-core';
import type { BridgeMemberName, VelmoraBridge } from '../../shared/bridge/index.ts';

export type Outcome = { answer: unknown } | { message: string; forUser: boolean };

/** Calls the main process as the window's page does, and tells how that went. */
export function callBridge(page: Page, member: BridgeMemberName, ...args: unknown[]): Promise<Outcome> {
  return page.evaluate(
    async ([name, given]) => {
      const { velmora } = window as unknown as { velmora: VelmoraBridge };
      const call = velmora[name] as unknown as (...sent: unknown[]) => Promise<unknown>;
      try {
        return { answer: await call(...given) };
      } catch (error) {
        const { message, forUser } = error as { message: string; forUser: boolean };
        return { message, forUser };
      }
    },
    [member, args] as const,
  );
}
