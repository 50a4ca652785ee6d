import { sourceOf } from '../../../common/source-of.ts';
import type { RunningBrowser } from '../../browser-link.ts';
import type { PageServices } from '../../windows.ts';
import { appOrigin, notesOrigin } from '../app-origin.ts';
import { openEmptyPage, runOnEmptyPage } from '../pages/empty-page.ts';
import type { Bridge } from './bridge.ts';

export function makePageServices(browser: RunningBrowser, bridge: Bridge): PageServices {
  return {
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
      await runOnEmptyPage(browser, `${appOrigin}/`, script, { focused: true });
    },
    async notify({ title, body, onClick }) {
      const page = await openEmptyPage(browser, `${notesOrigin}/`);
      const isShown = await page.run<boolean>(sourceOf(showNote, title, body)).catch(() => false);
      // The page must be there for as long as the note can be clicked. A browser that goes takes both along.
      const isClicked = isShown ? page.run<boolean>('noteEnd').catch(() => false) : Promise.resolve(false);
      void isClicked.then((clicked) => {
        void page.close();
        if (clicked) onClick();
      });
      return isShown;
    },
    userIsAway: () => bridge.inShell((shell) => shell.isAway()),
  };
}

/** Runs in the page. Answers whether the note can be seen; `noteEnd` then settles with whether it was clicked. */
function showNote(title: string, body: string): Promise<boolean> {
  return new Promise((resolve) => {
    if (typeof Notification === 'undefined') return resolve(false);
    const note = new Notification(title, { body });
    const noteEnd = new Promise<boolean>((end) => {
      note.onclick = () => end(true);
      note.onclose = () => end(false);
    });
    Object.assign(globalThis, { noteEnd });
    note.onshow = () => resolve(true);
    note.onerror = () => resolve(false);
  });
}
