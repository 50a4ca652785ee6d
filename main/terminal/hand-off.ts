import { join } from 'node:path';
import { pathExists } from '../../common/files/walk-files.ts';
import { runProgram } from '../../common/processes/run-program.ts';
import type { ProjectRecord } from '../../shared/records/project.ts';
import { appText } from '../settings/language.ts';
import { hasClaudeSession, trustFolderForClaude } from './agent-files.ts';
import { type ClaudeContext, claudeProjectPrompt } from './claude-context.ts';
import { claudeCommandLine } from './command-line.ts';

const knownForMs = 60_000;
const openTerminal = `on run argv
  tell application "Terminal"
    activate
    do script (item 1 of argv)
  end tell
end run`;

export type HandOff = ReturnType<typeof makeHandOff>;

/** Opens a project with the terminal agent, which only macOS can. */
export function makeHandOff(home: string, { platform = process.platform, run = runProgram } = {}) {
  let known: { at: number; available: Promise<boolean> } | undefined;

  async function isInstalled(): Promise<boolean> {
    const own = ['.local/bin', '.claude/local', '.npm-global/bin'].map((folder) => join(home, folder));
    const places = [...own, '/opt/homebrew/bin', '/usr/local/bin'].map((folder) => join(folder, 'claude'));
    if ((await Promise.all(places.map(pathExists))).includes(true)) return true;
    return run(process.env.SHELL || '/bin/zsh', ['-lc', 'command -v claude'], { timeoutMs: 5_000 }).then(
      ({ code, output }) => code === 0 && output.trim() !== '',
      () => false,
    );
  }

  async function claudeCodeAvailable(): Promise<boolean> {
    if (platform !== 'darwin') return false;
    if (!known || Date.now() - known.at >= knownForMs) known = { at: Date.now(), available: isInstalled() };
    return known.available;
  }

  async function openClaudeInTerminal(
    { dir, name, source }: Pick<ProjectRecord, 'dir' | 'name' | 'source'>,
    context: ClaudeContext,
    { fresh = false, mode = 'ask' } = {},
  ): Promise<void> {
    if (!(await claudeCodeAvailable())) throw new Error('CLAUDE_CODE_MISSING');
    // Code from elsewhere can bring settings that run programs: whether to trust it is the person's decision.
    if (!source) await trustFolderForClaude(home, dir);
    const resume = !fresh && (await hasClaudeSession(home, dir));
    const first = resume ? undefined : appText(context.web ? 'claude.firstWeb' : 'claude.first');
    const options = { addDir: context.web?.dir, first, resume, mode };
    const line = claudeCommandLine(dir, claudeProjectPrompt(name, context), options);
    const { code, output } = await run('osascript', ['-e', openTerminal, line], { timeoutMs: 10_000 });
    if (code !== 0) throw new Error(output || 'Terminal does not answer');
  }

  return {
    claudeCodeAvailable,
    openClaudeInTerminal,
    hasSession: (folder: string) => hasClaudeSession(home, folder),
  };
}
