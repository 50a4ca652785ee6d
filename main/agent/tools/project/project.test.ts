import { tool } from 'ai';
import { expect, test, vi } from 'vitest';
import { z } from 'zod';
import type { AgentToolName } from '../../../../shared/agent-tools.ts';
import type { InspectPage } from '../../../preview/pages/inspection.ts';
import { briefGate, readBrief, startBriefIntake } from '../../brief.ts';
import type { ToolsetOptions } from '../options.ts';
import { callerOf, folderWith, previewThatStarts } from '../tools.fixture.ts';
import { createToolset } from '../toolset.ts';

const extra = tool({ inputSchema: z.object({}), execute: async () => 'extra' });

test('a tool without its hook is not offered, and an extra one takes no name', async () => {
  const options = {
    onRename: vi.fn(),
    onRequestAction: vi.fn(),
    extraTools: { ask_user: extra, remember: extra },
  };
  const hookless: string[] = [
    'set_product_languages',
    'billing_setup',
    'show_image',
    'enable_database',
    'release_status',
    'update_store_listing',
    'request_action',
    'web_search',
    'fetch_url',
  ] satisfies AgentToolName[];
  const tools = createToolset('/project', previewThatStarts(), options);
  expect(tools).toHaveProperty('set_product_name');
  expect(Object.keys(tools).filter((name) => hookless.includes(name))).toEqual([]);
  expect(Object.keys(tools).at(-1)).toBe('remember');
  expect(await callerOf(tools)('ask_user', { question: '?', options: ['a', 'b'] })).not.toBe('extra');
});

test('nothing is written or run until the brief is confirmed', async () => {
  const dir = await folderWith();
  let brief = await startBriefIntake(dir);
  const call = callerOf(
    createToolset(dir, previewThatStarts(), {
      gate: () => briefGate(brief),
      onBrief: (saved) => {
        brief = saved;
      },
    }),
  );
  const fields = { audience: 'a', job: 'j', flow: 'f', mustHave: [], monetization: 'm', login: 'l' };
  await call('save_brief', { ...fields, status: 'draft' });
  await expect(call('write_file', { path: 'a', content: '' })).rejects.toThrow('产品简报还没确认');
  await expect(call('run_command', { command: 'ls' })).rejects.toThrow('产品简报还没确认');
  expect(await call('list_files', {})).toMatch(/^\.velmora.brief\.json$/);

  await call('save_brief', { ...fields, status: 'confirmed' });
  expect(await readBrief(dir)).toMatchObject({ ...fields, status: 'confirmed' });
  expect(await call('write_file', { path: 'a', content: '' })).toBe('wrote a (0 chars)');
});

test.each<[string, object, keyof ToolsetOptions, unknown[][]]>([
  ['set_product_name', { name: ' Shop ' }, 'onRename', [['Shop']]],
  [
    'set_product_languages',
    { languages: ['en', 'id'], defaultLanguage: 'zh' },
    'onLanguages',
    [[['en', 'id'], 'en']],
  ],
  [
    'request_action',
    { kind: 'publish_web', reason: 'r', platform: 'ios' },
    'onRequestAction',
    [[{ kind: 'publish_web', reason: 'r' }]],
  ],
  ['billing_setup', { action: 'set_product' }, 'onBilling', []],
])('%s with %j', async (name, input, hookName, calls) => {
  const hook = vi.fn();
  const tools = createToolset('/project', previewThatStarts(), {
    [hookName]: hook,
    actionKinds: ['publish_web'],
  });
  await Promise.allSettled([callerOf(tools)(name, input)]);
  expect(hook.mock.calls).toEqual(calls);
});

test('show_image takes small pictures only', async () => {
  const dir = await folderWith({ 'a.PNG': 'png', 'b.svg': '', 'c.gif': 'x'.repeat(2_097_153) });
  const onScreenshot = vi.fn();
  const call = callerOf(createToolset(dir, previewThatStarts(), { onScreenshot }));
  expect(await call('show_image', { path: 'a.PNG', caption: 'logo' })).toBe('图片已展示给用户:a.PNG(logo)');
  await expect(call('show_image', { path: 'b.svg' })).rejects.toThrow('只支持');
  await expect(call('show_image', { path: 'c.gif' })).rejects.toThrow('2MB');
  expect(onScreenshot.mock.calls).toEqual([[Buffer.from('png')]]);
});

test('inspect_preview starts the preview, shows every picture and opens nothing else', async () => {
  const [page, play] = [Buffer.from('page'), Buffer.from('play')];
  const inspector = vi.fn<InspectPage>(async () => ({
    title: 'Snake',
    text: 'Start',
    consoleErrors: ['boom'],
    failedRequests: [],
    links: [],
    screenshot: page,
    playtest: { status: 'failed', detail: 'dead', blank: true, shots: [play] },
  }));
  const onScreenshot = vi.fn();
  const options: ToolsetOptions = { inspector, onScreenshot, game: true, defaultViewport: 'mobile' };
  const call = callerOf(createToolset('/project', previewThatStarts('error', 'ready'), options));
  await expect(call('inspect_preview', {})).rejects.toThrow('preview not ready: error\nthe log');
  expect(await call('inspect_preview', { path: 'play', playtest: true })).toMatch(
    /^url: http:\/\/localhost:4300\/play\ntitle: Snake\n试玩:失败 — dead\n.*单色.*console errors \(1\):\n {2}boom\n.*Start$/s,
  );
  expect(onScreenshot.mock.calls).toEqual([[page], [play]]);
  for (const path of ['file:///etc/hosts', '//localhost:1/']) {
    await expect(call('inspect_preview', { path })).rejects.toThrow('outside the preview');
  }
  expect(inspector.mock.calls).toMatchObject([[expect.any(String), { width: 390, playtest: true }]]);
});
