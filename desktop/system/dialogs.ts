import { isAbsolute } from 'node:path';
import type { Dialogs, FileFilter } from '../system.ts';
import type { MessageBox, Windows } from '../windows.ts';
import type { ScriptedAnswers } from './answers.ts';
import { type NativeDialogs, nativeDialogs } from './native-dialogs.ts';
import { runCommand } from './run-command.ts';
import type { Command } from './start-alone.ts';

/** Scripted answers come first; then the main window's page, which draws better boxes; then the system. */
export function makeDialogs(
  windows: Windows,
  answers: ScriptedAnswers | undefined,
  noDialogs?: () => Error,
): Dialogs {
  const show = (question: (native: NativeDialogs) => Command) =>
    showWith(nativeDialogs(process.platform, noDialogs), question);
  return {
    open: async ({ title = '', folder = false, several = false, filters = [] }) => {
      if (answers) return answers.take('open', title) || [];
      if (!folder) return windows.services.chooseFiles({ accept: extensionsOf(filters), several });
      return pathsOf(await show((native) => native.folder(title)));
    },

    save: async ({ title = '', suggested, filters = [] }) => {
      if (answers) return answers.take('save', title) || undefined;
      return pathsOf(await show((native) => native.save({ title, suggested, filters })))[0];
    },

    ask: async ({ buttons = ['OK'], ...question }) => {
      const box: MessageBox = { ...question, buttons };
      if (answers) {
        const answer = answers.take('ask', [box.title, box.text, box.detail].filter(Boolean).join('\n'));
        return answer === false ? -1 : answer;
      }
      return windows.services.ask(box).catch(async () => {
        // Without a main window the system can tell something, but a question waits for the next time.
        if (buttons.length > 1) return -1;
        await show((native) => native.tell(box));
        return 0;
      });
    },
  };
}

/** The browser's chooser has one filter only; none means every file. */
function extensionsOf(filters: FileFilter[]): string[] {
  const all = filters.flatMap(({ extensions }) => extensions);
  return all.includes('*') ? [] : all.map((extension) => `.${extension}`);
}

/** Shows the system's own dialog; answers how it ended and what it printed, warnings of the toolkit included. */
async function showWith(native: NativeDialogs, question: (native: NativeDialogs) => Command) {
  const command = question(native);
  const { code, output } = await runCommand(command);
  if (native.failed(code, output)) {
    throw new Error(`The dialog can't be shown: ${output || `${command.command} ended with ${code}`}`);
  }
  return { code, lines: output.split('\n') };
}

const pathsOf = ({ code, lines }: { code: number | null; lines: string[] }) =>
  code === 0 ? lines.filter((line) => isAbsolute(line)) : [];
