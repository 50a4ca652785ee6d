import type { AssistantMessage } from '../../../shared/records/chat-message.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import { cutText } from '../../../shared/text/cut-text.ts';
import { newMessage } from '../../agent/conversation/new-message.ts';
import { runTurn } from '../../agent/sending/run-turn.ts';
import type { Run } from './run.ts';
import type { Spot } from './selectors.ts';

export const quoted = (text: string | null, max = Number.POSITIVE_INFINITY): string =>
  JSON.stringify(text && cutText(text, max));

export const stampedName = (prefix: string): string => `${prefix} ${new Date().toISOString().slice(11, 19)}`;

export const toolsOf = ({ tools = [] }: AssistantMessage): string =>
  tools.map(({ name, ok }) => (ok ? name : `${name}!`)).join(',');

export const shaOf = ({ sha }: AssistantMessage): string => sha?.slice(0, 7) ?? '-';

export async function logText({ page, log }: Run, label: string, spot: Spot, max?: number): Promise<void> {
  log(label, quoted(await page.textOf(spot), max));
}

/** The path of the local cloud's address is its secret. */
export const withoutCloudPath = ({ rooms: { session } }: Run, text: string): string =>
  text.replaceAll(session.cloudUrl, new URL(session.cloudUrl).origin);

export async function signIn(run: Run): Promise<void> {
  const { session } = run.rooms;
  const signedIn = await session.handlePastedCode(run.env.VELMORA_SMOKE_PUBLISH ?? '');
  run.log('login', withoutCloudPath(run, JSON.stringify(session.state())), signedIn);
}

export function createWebsiteOrApp({ rooms, env }: Run, prefix: string): Promise<ProjectRecord> {
  const mode = env.VELMORA_SMOKE_MODE === 'app' ? 'app' : 'web';
  return rooms.projects.create(stampedName(prefix), mode, ['pc', 'h5'], () => {});
}

/** The turn alone, without what a message from the window sets off around it. */
export async function send({ rooms: { hub } }: Run, project: ProjectRecord, text: string) {
  const message = newMessage('user', text);
  const { reply } = await hub.turns.run(project.id, (turn) => runTurn({ hub, project, turn }, { message }));
  return reply;
}

export async function skipWelcome({ page, log }: Run): Promise<void> {
  log('workspace', await page.waitFor('workspace'));
  if (await page.has('welcome')) log('skip welcome', await page.click('welcomeSkip'));
}

export async function openProduct(run: Run, name: string): Promise<void> {
  await skipWelcome(run);
  run.log('open project', quoted(name), await run.page.click('product', name));
}

/** The page learns of a project that it hasn't made itself only when it loads. */
export async function showProject(run: Run, { name, source }: ProjectRecord): Promise<void> {
  await run.page.window.load();
  if (source?.kind !== 'web') return openProduct(run, name);
  // An app that was made from a website stands in the website's row.
  await openProduct(run, source.projectName);
  run.log('open app', await run.page.click('appOfProduct'));
}

export async function openNewProjectDialog({ page, log }: Run): Promise<void> {
  log('new product', await page.click('newProduct'));
  log('choose website', await page.click('chooseWebsite'));
}
