import { randomUUID } from 'node:crypto';
import type { RunningBrowser } from '../../browser-link.ts';
import type { PageServices } from '../../windows.ts';
import { APP_ORIGIN } from '../app-origin.ts';
import { runOnEmptyPage } from '../empty-page.ts';
import type { Bridge } from './bridge.ts';

/** `onNoteClick` hears the page's report of a clicked notification. */
export function makePageServices(
  browser: RunningBrowser,
  bridge: Bridge,
): { services: PageServices; onNoteClick(id: string): void } {
  const notes = new Map<string, () => void>();

  const services: PageServices = {
    async chooseFiles({ accept, several }) {
      const types = accept.join(',');
      const chosen = await bridge.inShell((shell, ...wanted) => shell.choose(...wanted), types, several);
      const paths = await bridge.heldPaths(chosen.id, chosen.count);
      await bridge.inShell((shell, held) => shell.release(held, []), chosen.id);
      return paths.filter((path) => path !== '');
    },
    ask: (box) => bridge.inShell((shell, asked) => shell.ask(asked), box),
    async writeClipboard(text) {
      // The window's own page may write only while it has the focus.
      const script = `navigator.clipboard.writeText(${JSON.stringify(text)})`;
      await runOnEmptyPage(browser, `${APP_ORIGIN}/`, script, { focused: true });
    },
    async notify({ title, body, onClick }) {
      const id = randomUUID();
      notes.set(id, onClick);
      return bridge.inShell((shell, ...note) => shell.notify(...note), id, title, body);
    },
    userIsAway: () => bridge.inShell((shell) => shell.isAway()),
  };
  return { services, onNoteClick: (id) => notes.get(id)?.() };
}
