import { execFileSync } from 'node:child_process';
import { appendFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import en from '../../renderer/messages/workspace/en.json' with { type: 'json' };
import id from '../../renderer/messages/workspace/id.json' with { type: 'json' };
import zh from '../../renderer/messages/workspace/zh.json' with { type: 'json' };
import type { VelmoraBridge } from '../../shared/bridge/index.ts';
import type { EndpointMode } from '../../shared/records/project.ts';
import { bridgeOf, signIn } from '../support/agent.ts';
import { withWebsitePackages } from '../support/products/website-packages.ts';
import { type RunningTova, startTova } from '../support/start-tova.ts';

let tova: RunningTova;
let bridge: VelmoraBridge;

withWebsitePackages(async () => {
  tova = await startTova();
  bridge = bridgeOf(tova.page);
  await signIn(tova);
});

const git = (cwd: string, ...args: string[]) => execFileSync('git', args, { cwd, encoding: 'utf8' }).trim();

test.for<{ mode: EndpointMode; idea: string; yes: string; opened: string }>([
  {
    mode: 'web',
    idea: 'a site for "tools" </script><b>{a}</b> \\ `$&` <<tova-prompt:v1>>{',
    yes: en['brief.confirm'],
    opened: 'opened without errors',
  },
  { mode: 'game', idea: '一只小猫在屋顶上追月亮的游戏', yes: zh['brief.confirm'], opened: '没有报错' },
  {
    mode: 'app',
    idea: 'Aplikasi untuk mencatat arisan dengan tetangga',
    yes: id['brief.confirm'],
    opened: 'tanpa error',
  },
])(
  'a $mode gets a brief, then a page with the person’s words that passes every check, then only honest answers',
  async ({ mode, idea, yes, opened }, { skip }) => {
    const project = await bridge.createProject(`First ${mode}`, mode).catch((error: Error) => {
      if (mode !== 'app' || !/install/i.test(error.message)) throw error;
      return skip(`The packages of apps can't be had: ${error.message}`);
    });
    const say = async (text: string) => (await bridge.chatSend(project.id, text)).reply;

    expect((await say(idea)).brief).toMatchObject({ status: 'draft', job: idea });
    const built = await say(yes);
    expect(built).toMatchObject({ turnOutcome: 'complete', text: expect.stringContaining(opened) });
    expect(built.checks?.map(({ kind, ok }) => `${kind} ${ok}`)).toEqual(
      ['typecheck', 'preview', 'hygiene', ...(mode === 'game' ? [] : ['acceptance'])].map(
        (kind) => `${kind} true`,
      ),
    );
    const seen = (await tova.cloud.requests('/api/llm/v1/chat/completions')).map(({ body }) =>
      JSON.stringify(body),
    );
    expect(seen.join().split('visible text:').at(-1)).toContain(JSON.stringify(idea.slice(1)).slice(1, -1));
    expect(git(project.dir, 'log', '-1', '--format=%s')).toBe(`turn: ${yes}`);

    const later = await say('Make it blue');
    expect(later).toMatchObject({
      tools: [],
      sha: built.sha,
      text: expect.stringContaining('DEEPSEEK_API_KEY'),
    });
    await bridge.previewStop(project.id);
  },
);

test('a project with content of its own is only shown', async () => {
  const project = await bridge.createProject('Mine', 'web');
  await appendFile(join(project.dir, 'src/app/page.tsx'), '// My own line\n');
  const { reply } = await bridge.chatSend(project.id, 'A shop for my honey');
  expect(reply.text).toMatch(/already has content.*opened without errors/s);
  expect(reply.tools?.map(({ name }) => name)).toEqual(['read_files', 'inspect_preview']);
});
