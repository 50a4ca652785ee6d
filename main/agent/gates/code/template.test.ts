import { beforeAll, beforeEach, expect, test } from 'vitest';
import { lacksPackages, openTemplates } from '../../../../tests/support/products/templates.ts';
import { writeFiles } from '../../../projects/projects.fixture.ts';
import { folderWith } from '../../tools/tools.fixture.ts';
import { git } from '../gates.fixture.ts';
import type { GateProject } from '../quality-context.ts';
import { hygieneNotes, hygieneProblems } from './hygiene.ts';
import { runTypecheck } from './typecheck.ts';

/** A game, since it is the website template and a kit, with its packages installed. */
let project: GateProject & { pnpmBin: string };

beforeEach(({ skip }) => skip(lacksPackages, "The packages of new websites can't be had"));

beforeAll(async () => {
  if (lacksPackages) return;
  const templates = await openTemplates();
  ({ project } = await templates.create('game', 'game-blank'));
  return templates.close;
}, 300_000);

test('the template passes the type check and the hygiene gate, and a wrong type does not', async () => {
  expect(await hygieneProblems(project, await git.listWorkdirFiles(project.projectDir))).toEqual([]);
  const ofDeletedPage = "import '../../../src/app/gone/page.js';";
  await writeFiles(project.projectDir, { '.next/dev/types/validator.ts': ofDeletedPage });
  expect(await runTypecheck(project, 'web-next')).toMatchObject({ ok: true });
  await writeFiles(project.projectDir, { 'src/price.ts': 'export const price: number = "free";' });
  expect(await runTypecheck(project, 'web-next')).toEqual({
    ok: false,
    output: expect.stringContaining('src/price.ts(1,14): error TS2322'),
  });
}, 300_000);

test('the hygiene gate names what it finds, and forgives only a length that was there before', async () => {
  const body = `{${'\n'.repeat(60)}}`;
  await writeFiles(project.projectDir, { 'old.ts': '\n'.repeat(300) });
  await git.commitAll(project.projectDir, 'long');
  const files = {
    'old.ts': `const named = () => ${body};\nrun(function () ${body});${'\n'.repeat(300)}`,
    'new.ts': '\n'.repeat(300),
    'view.tsx': `"use client";\nimport { db } from "@/db";\nconsole.log(db as any, <p>any</p>);\n// console.log(1)`,
    'locales/en.ts': 'let a: any;',
  };
  await writeFiles(project.projectDir, files);
  expect(await hygieneProblems(project, Object.keys(files))).toEqual([
    expect.stringMatching(/^old.ts:1 函数 named 61 行/),
    expect.stringMatching(/^old.ts:62 函数 \(匿名函数\) 61 行/),
    expect.stringMatching(/^new.ts: 文件 301 行/),
    expect.stringMatching(/^view.tsx: .*服务端模块 @\/db/),
    expect.stringMatching(/^view.tsx: 用了 1 处 any/),
    'view.tsx:3 留有调试用的 console.log',
  ]);
  expect(await hygieneProblems(project, ['old.ts'], undefined, ['old.ts'])).toHaveLength(3);
  expect(await hygieneNotes(project, ['locales/en.ts', 'new.ts', 'view.tsx'])).toEqual([
    '',
    expect.stringMatching(/^\n【规范检查】.*\nnew.ts: 文件 301 行[^\n]*$/),
    expect.stringMatching(/^\n【规范检查】.*(\nview.tsx:.*){3}$/),
  ]);
});

test('very many findings are not taken for none, and without a compiler there is no verdict', async () => {
  const files = { 'many.ts': `'use client';\n${"import '@/db';".repeat(400)}` };
  await writeFiles(project.projectDir, files);
  expect(await hygieneProblems(project, ['many.ts'])).toHaveLength(400);
  expect(await hygieneProblems(project, ['deleted.ts'])).toBeUndefined();
  const bare = { ...project, projectDir: await folderWith({ ...files, 'tsconfig.json': '{}' }) };
  expect(await hygieneProblems(bare, ['many.ts'])).toBeUndefined();
  expect(await runTypecheck(bare, 'web-next')).toBeUndefined();
});
