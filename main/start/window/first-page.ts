import { pathExists } from '../../../common/files/walk-files.ts';
import {
  firstFrameId,
  needsAccount,
  type StartState,
  startStateId,
} from '../../../shared/bridge/start-state.ts';
import { signInFile } from '../../account/sign-in-file.ts';
import { readLocalModelKeys } from '../../agent/chat/local-model-keys.ts';
import type { FirstPage, WindowTheme } from '../../settings/theme.ts';

/** Told from the disk alone, for the browser is started before all else. */
export async function expectedPage(userData: string, packaged: boolean): Promise<FirstPage> {
  if (await pathExists(signInFile(userData))) return 'workspace';
  return (await readLocalModelKeys(packaged)).deepseekApiKey ? 'workspace' : 'signIn';
}

export function firstPage({ auth, projects }: StartState): FirstPage {
  if (needsAccount(auth)) return 'signIn';
  return projects.length === 0 ? 'start' : 'workspace';
}

/** The built page, able to draw its first frame right: with theme, ground, horizon and the state to begin with. */
export async function withFirstFrame(html: string, state: StartState, theme: WindowTheme): Promise<string> {
  const { background, horizon } = await theme.look(firstPage(state));
  const name = await theme.name();
  const json = JSON.stringify(state).replaceAll('<', '\\u003c');
  return html.replace('<html', `<html data-theme="${name}"`).replace(
    '</title>',
    (title) => `${title}
    <style id="${firstFrameId}">:root { color-scheme: ${name}; background: ${horizon} ${background} }</style>
    <script type="application/json" id="${startStateId}">${json}</script>`,
  );
}
