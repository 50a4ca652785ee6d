import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { textsOf } from '../../../../common/formats/json-shape.ts';
import { parseJson } from '../../../../common/formats/json-text.ts';
import { sleep } from '../../../../common/waiting/sleep.ts';
import type { AssistantMessage } from '../../../../shared/records/chat-message.ts';
import type { ProjectRecord } from '../../../../shared/records/project.ts';
import { cutText } from '../../../../shared/text/cut-text.ts';
import { messageOf } from '../../../operations/errors.ts';
import type { Run } from '../run.ts';
import { logText, openNewProjectDialog, quoted, send, shaOf, showProject, toolsOf } from '../steps.ts';
import { createFlowProject } from './flow-project.ts';

/** A new project, a chat about it, and a turn that is taken back. */
export async function chatFlow(run: Run, firstMessage: string): Promise<void> {
  const { env, log } = run;
  const project = await createFlowProject(run);
  log('project', project.slug, project.template, cutText(JSON.stringify(project.source) ?? '-', 200));

  let reply = await send(run, project, firstMessage);
  logAsked(run, reply);
  for (const text of textsOf(parseJson(env.VELMORA_SMOKE_FLOWS ?? ''))) {
    log('send:', quoted(text));
    reply = await send(run, project, text);
    log('reply', quoted(reply.text.replace(/\n/g, ' '), 160), '| tools', toolsOf(reply));
    logAsked(run, reply);
  }
  log(
    'reply',
    quoted(reply.text, 200),
    'tools',
    toolsOf(reply),
    'sha',
    shaOf(reply),
    'shots',
    reply.shots?.length ?? 0,
  );

  await logPreview(run, project);
  if (env.VELMORA_SMOKE_FLOW2) await sendAndTakeBack(run, project, env.VELMORA_SMOKE_FLOW2, reply);
  await showProject(run, project);
  log('chat', await run.page.waitFor('reply'));
  if (env.VELMORA_SMOKE_OUT) await takePictures(run, project, env.VELMORA_SMOKE_OUT);
  await logText(run, 'body', 'body', 600);
}

function logAsked({ log }: Run, { ask, brief }: AssistantMessage): void {
  if (ask) log('ask:', ask.question, ask.options.join(' / '));
  if (brief) log('brief:', brief.status, cutText(JSON.stringify(brief), 400));
}

async function logPreview({ rooms, env, log }: Run, project: ProjectRecord): Promise<void> {
  const { status, url, lanUrl, apiUrl, apiLanUrl } = rooms.previews.open(project).state;
  log('preview', status, url ?? '-', 'lan', lanUrl ?? '-', 'api', apiUrl ?? '-', apiLanUrl ?? '-');
  if (!apiUrl) return;
  const ask = async (label: string, path: string, max: number) => {
    try {
      const response = await fetch(`${apiUrl}${path}`, { signal: AbortSignal.timeout(60_000) });
      log(label, response.status, quoted(await response.text(), max));
    } catch (error) {
      log(label, 'failed', messageOf(error));
    }
  };
  await ask('api health', '/api/health', 120);
  const path = env.VELMORA_SMOKE_API_PATH;
  if (path) await ask(`api ${path}`, path, 200);
}

async function sendAndTakeBack(run: Run, project: ProjectRecord, text: string, before: AssistantMessage) {
  const { rooms, log } = run;
  const mainPage = join(
    project.dir,
    project.template === 'mobile-expo' ? 'app/index.tsx' : 'src/app/page.tsx',
  );
  const reply = await send(run, project, text);
  log('reply2 tools', toolsOf(reply), 'sha', shaOf(reply));
  const changed = await readFile(mainPage, 'utf8');
  const left = await rooms.hub.rollback(project, before.id);
  log('rollback messages', left.length, 'page changed back:', (await readFile(mainPage, 'utf8')) !== changed);
  const commits = await rooms.git.recentCommits(project.dir, 'HEAD', 200);
  log(['git log:', ...commits.map(({ sha, message }) => `${sha.slice(0, 7)} ${message}`)].join('\n'));
}

async function takePictures(run: Run, project: ProjectRecord, path: string): Promise<void> {
  const { page, log } = run;
  await sleep(4000);
  await page.capture(path);
  if (project.mode !== 'app') return;
  log('preview ready', await page.waitFor('previewReady', 90_000));
  log('qr button', (await page.click('previewMore')) && (await page.click('scanPreview')));
  await sleep(600);
  await page.capture(path, '-qr');
  await logText(run, 'qr text', 'qr', 120);
  log('close qr', await page.click('qrClose'));
  await openNewProjectDialog(run);
  log('choose app', await page.click('modeApp'));
  await sleep(300);
  await page.capture(path, '-new');
}
