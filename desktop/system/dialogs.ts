import { isAbsolute } from 'node:path';
import { runProgram } from '../../common/run-program.ts';
import type { Dialogs, FileFilter } from '../system.ts';
import type { MessageBox, Windows } from '../windows.ts';
import type { ScriptedAnswers } from './answers.ts';
import { type NativeDialogs, nativeDialogs } from './native-dialogs.ts';
import type { Command } from './start-alone.ts';

/** Scripted answers come first; then the main window's page, which draws better boxes; then the system. */
export function makeDialogs(windows: Windows, answers: ScriptedAnswers | undefined): Dialogs {
  return {
    open: async ({ title = '', folder = false, several = false, filters = [] }) => {
      if (answers) return answers.take('open', title) || [];
      if (!folder) return windows.services.chooseFiles({ accept: extensionsOf(filters), several });
      return pathsOf(await show((native) => native.folder({ title, several })));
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
      // Without a main window there is no page to ask on.
      return windows.services.ask(box).catch(async () => {
        const lines = await show((native) => native.ask(box));
        if (lines === 'preset') return box.preset ?? 0;
        return lines === 'cancelled' ? -1 : buttons.findIndex((button) => lines.includes(button));
      });
    },
  };
}

const extensionsOf = (filters: FileFilter[]) =>
  filters.flatMap(({ extensions }) => extensions.map((extension) => `.${extension}`));

type Shown = string[] | 'preset' | 'cancelled';

/** Shows the system's own dialog; answers the lines that it printed. */
async function show(question: (native: NativeDialogs) => Command): Promise<Shown> {
  const native = nativeDialogs();
  const { command, args, env } = question(native);
  const { code, output } = await runProgram(command, args, { env: { ...process.env, ...env } });
  const lines = output.split('\n').filter((line) => line && !native.noise.test(line));
  if (lines.length > 0 && !native.failed(code, output)) return lines;
  if (code === 0) return native.silence;
  if (!native.failed(code, output)) return 'cancelled';
  throw new Error(`The dialog can't be shown: ${output || `${command} ended with ${code}`}`);
}

const pathsOf = (shown: Shown) => (Array.isArray(shown) ? shown.filter((line) => isAbsolute(line)) : []);
