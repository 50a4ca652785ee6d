import { mkdtemp } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { TurnEvent } from '../../../shared/records/session-event.ts';
import { createGit } from '../../git/git.ts';
import { createModel } from '../../models/create-model.ts';
import { cloudRoute } from '../../models/routes.ts';
import { PreviewServer } from '../../preview/server/preview-server.ts';
import { writeFiles } from '../../projects/projects.fixture.ts';
import type { Attachment } from '../context/attachment.ts';
import { addPendingNote } from '../context/pending-notes.ts';
import { AgentSession } from './session.ts';
import type { SessionOptions } from './session-options.ts';
import type { TurnOptions } from './turn-result.ts';

/**
 * Stands for the type check of an installed project: `page.ts` fails it with BROKEN, and keeps it busy with SLOW.
 * Node.js in the place of `pnpm` runs it from the file `exec`.
 */
const checker = `const fs = require('node:fs');
const page = fs.readFileSync('page.ts', 'utf8');
if (page.includes('SLOW')) {
  fs.writeFileSync('.velmora/checking', '');
  setTimeout(() => {}, 60_000);
} else if (page.includes('BROKEN')) {
  console.log("page.ts(1,1): error TS2304: Cannot find name 'BROKEN'.");
  process.exitCode = 2;
}`;

/** A model of a local cloud, called as the person with that token. */
export const cloudModel = (cloudUrl: string, token: string, modelId: string) =>
  createModel({ ...cloudRoute('model', cloudUrl, fetch), apiKey: token, vendor: 'deepseek', modelId });

/** For tests and measurements: a session on a small project with real git. */
export async function makeSession(
  options: Partial<SessionOptions> & Pick<SessionOptions, 'model'>,
  files: Record<string, string> = {},
) {
  const root = await mkdtemp(join(tmpdir(), 'tova-session-'));
  const tools = { pnpmBin: process.execPath, env: () => ({ ...process.env }) };
  const dir = await writeFiles(join(root, 'project'), {
    '.gitignore': 'node_modules\n.velmora\nexec\n',
    exec: checker,
    'node_modules/.keep': '',
    'tsconfig.json': '{}',
    'page.ts': 'export const title = "Tools";\n',
    ...files,
  });
  const git = createGit({ noteForAgent: addPendingNote });
  await git.initRepo(dir);
  await git.saveAll(dir, 'first');
  const session: AgentSession = new AgentSession({
    ...tools,
    projectDir: dir,
    projectName: 'Tool shed',
    modelId: options.model.modelId,
    git,
    preview: new PreviewServer(dir, tools),
    intake: false,
    hasWorkedOn: async () => session.getHistory().length > 0,
    uiLocale: () => 'en',
    ...options,
  });
  const events: TurnEvent[] = [];
  const say = (text: string, turnOptions?: TurnOptions, attachments?: Attachment[]) =>
    session.runTurn(text, (event) => events.push(event), attachments, turnOptions);
  return { root, dir, git, session, events, say };
}
