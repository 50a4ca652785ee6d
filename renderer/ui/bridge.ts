import type { VelmoraBridge } from '../../shared/bridge/index.ts';

declare global {
  interface Window {
    readonly velmora?: VelmoraBridge;
  }
}

/** Stands in where the page runs in a plain browser: `?lang=id` forces the language, and every request fails. */
const outsideTheWindow = new Proxy({} as VelmoraBridge, {
  get(_, name) {
    if (name === 'forcedLocale') return new URLSearchParams(globalThis.location?.search).get('lang') ?? '';
    if (name === 'pathForFile') return () => '';
    if (/^on[A-Z]/.test(String(name))) return () => () => {};
    return () => {
      const refusal = Promise.reject(new Error(`${String(name)} needs the Tova window`));
      refusal.catch(() => {}); // who does not wait for the answer does not mind
      return refusal;
    };
  },
});

/** Everything the page can ask of the main process. */
export const velmora: VelmoraBridge = globalThis.window?.velmora ?? outsideTheWindow;
