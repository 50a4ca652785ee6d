import { compileFunction } from 'node:vm';

/** All of them block until they are done. */
export interface PageOperations {
  js(script: string): string;
  goto(address: string): void;
  sleep(ms: number): void;
  step(text: string): void;
}

/** Runs a script that was written for the automation host of macOS. Its one browser has one tab: our page. */
export function runJxaScript(script: string, page: PageOperations, progressPath: string): string {
  const browser = browserOn(page);
  const text = (value: unknown) => ({
    stringByExpandingTildeInPath: String(value),
    writeToFileAtomicallyEncodingError(path: unknown) {
      if (progressPath && String(path) === progressPath) page.step(String(value));
      return true;
    },
  });
  const host = {
    Application: () => browser,
    delay: (seconds: number) => page.sleep(Math.round(seconds * 1000)),
    ObjC: { import() {} },
    $: Object.assign(text, { NSUTF8StringEncoding: 4 }),
  };
  return String(compileFunction(`${script}\n;return run();`, Object.keys(host))(...Object.values(host)));
}

function browserOn(page: PageOperations) {
  const tab = {
    id: () => 1,
    close() {},
    set url(address: string) {
      page.goto(address);
    },
  };
  const list: (typeof tab)[] = [];
  const tabs = Object.assign(list, {
    byId: () => tab,
    push({ url }: { url?: string }) {
      if (url) page.goto(url);
      list[0] = tab;
      return 1;
    },
  });
  return {
    windows: Object.assign([{ tabs }], { push: () => 1 }),
    Window: () => ({}),
    Tab: ({ url }: { url?: string } = {}) => ({ url }),
    execute: (_tab: unknown, { javascript }: { javascript: string }) => page.js(javascript),
  };
}
