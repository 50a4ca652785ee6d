import type { Protocol } from 'devtools-protocol';
import type { BrowserSession } from '../../browser-link.ts';
import type { HiddenPageEvents } from '../../windows.ts';

/** Tells what the page writes to its console, with what the browser adds and with errors that nobody caught. */
export function logConsole(
  session: BrowserSession,
  tell: (entry: HiddenPageEvents['console']) => void,
): void {
  session.on('Runtime.consoleAPICalled', ({ type, args }) => {
    tell({ level: type, text: args.map(textOf).join(' ') });
  });
  session.on('Runtime.exceptionThrown', ({ exceptionDetails: { text, exception } }) => {
    const [what = ''] = exception ? textOf(exception).split('\n') : [];
    tell({ level: 'error', text: `${text} ${what}`.trim() });
  });
  session.on('Log.entryAdded', ({ entry }) => {
    tell({ level: entry.level, text: entry.text.replace('.Inspector', ''), url: entry.url });
  });
  Promise.all([session.send('Runtime.enable'), session.send('Log.enable')]).catch(() => {});
}

function textOf({ value, description, type }: Protocol.Runtime.RemoteObject): string {
  if (typeof value === 'object' && value !== null) return JSON.stringify(value);
  return String(value ?? description ?? type);
}
