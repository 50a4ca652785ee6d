import { within } from '../../../../common/waiting/within.ts';
import type { BrowserLink } from '../../../../desktop/browser-link.ts';

/** A page that is stuck must not hold its caller for ever. */
const commandMs = 120_000;

export interface ConsolePage {
  /** The last address that Chrome reported; empty at first. */
  url(): string;
  goto(address: string): Promise<void>;
  /** The script's answer as text; `wait` when it throws or can't be run. */
  js(expression: string): Promise<string>;
  show(): Promise<void>;
  close(): Promise<void>;
  closed(): boolean;
  /** At once if it has closed already. Answers the function that stops listening. */
  onClosed(listener: () => void): () => void;
}

/** The browser must be discovering targets. */
export async function openConsolePage(link: BrowserLink, address: string): Promise<ConsolePage> {
  const { root } = link;
  const { targetId } = await root.send('Target.createTarget', { url: address });
  let url = '';
  let closed = false;
  const listeners = new Set<() => void>();
  const watching = [
    root.on('Target.targetInfoChanged', ({ targetInfo }) => {
      if (targetInfo.targetId === targetId) url = targetInfo.url || url;
    }),
    root.on('Target.targetCrashed', (crashed) => crashed.targetId === targetId && end()),
  ];
  function end(): void {
    if (closed) return;
    closed = true;
    for (const run of [...watching, ...listeners]) run();
  }
  const { sessionId } = await root.send('Target.attachToTarget', { targetId, flatten: true });
  const session = link.session(sessionId);
  void session.gone.then(end);
  const attempt = <T>(command: Promise<T>) => within(commandMs, command).catch(() => undefined);
  // A quick page may have arrived before we listened.
  const first = await attempt(root.send('Target.getTargetInfo', { targetId }));
  url ||= first?.targetInfo.url ?? '';

  return {
    url: () => url,
    goto: async (next) => void (await attempt(session.send('Page.navigate', { url: next }))),
    async js(expression) {
      const answer = await attempt(
        session.send('Runtime.evaluate', { expression, returnByValue: true, awaitPromise: true }),
      );
      return !answer || answer.exceptionDetails ? 'wait' : String(answer.result.value);
    },
    show: async () => void (await attempt(root.send('Target.activateTarget', { targetId }))),
    async close() {
      if (!closed) await attempt(root.send('Target.closeTarget', { targetId }));
      end();
    },
    closed: () => closed,
    onClosed(listener) {
      if (closed) listener();
      else listeners.add(listener);
      return () => listeners.delete(listener);
    },
  };
}
