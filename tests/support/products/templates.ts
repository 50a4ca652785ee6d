import { existsSync } from 'node:fs';
import { mkdtemp } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { hygieneProblems } from '../../../main/agent/gates/code/hygiene.ts';
import { runTypecheck } from '../../../main/agent/gates/code/typecheck.ts';
import { createGit } from '../../../main/git/git.ts';
import { PreviewServer } from '../../../main/preview/server/preview-server.ts';
import { ProjectManager } from '../../../main/projects/manager.ts';
import { createToolchain } from '../../../main/toolchain/toolchain.ts';
import type { EndpointMode } from '../../../shared/records/project.ts';
import { lendSharedStore } from '../machine/shared-store.ts';

const program = join(import.meta.dirname, '../../..');

/** The packages of new websites can't be had here, so tests that need them are skipped. */
export const lacksPackages = !existsSync(join(program, 'runtime/pnpm-store.tgz')) && !process.env.CI;

/** Test files run in processes of their own, which would all find the same port free. */
function ownPorts() {
  const front = { firstPort: 20_000 + (process.pid % 500) * 20, waitMs: 180_000 };
  return { front, api: front };
}

export type Templates = Awaited<ReturnType<typeof openTemplates>>;

/** Makes projects as the application does, with their packages installed from one store. */
export async function openTemplates() {
  const templates = join(program, 'packages/templates');
  const userData = await mkdtemp(join(tmpdir(), 'tova-templates-'));
  await lendSharedStore(userData);
  const git = createGit({ noteForAgent: () => {} });
  const toolchain = await createToolchain({ program, resources: program, userData, templates });
  await toolchain.prepare();
  const parts = { root: join(userData, 'projects'), templateRoot: templates, toolchain, git };
  const projects = new ProjectManager({ ...parts, toSystemTrash: async () => {} });

  /** Take it with `await using`, so that its preview ends with the test. */
  async function create(mode: EndpointMode, blueprint: string) {
    const { dir, template } = await projects.create(blueprint, mode, ['h5', 'pc'], () => {}, { blueprint });
    const project = { projectDir: dir, template, git, env: toolchain.env(), pnpmBin: toolchain.pnpmBin };
    const preview = new PreviewServer(dir, toolchain, {}, ownPorts());
    return {
      project,
      preview,
      /** What the type check and the hygiene gate say against the whole project. */
      async codeProblems(): Promise<string[]> {
        const [types, hygiene = ['The hygiene gate did not run']] = await Promise.all([
          runTypecheck(project, template),
          hygieneProblems(project, await git.listWorkdirFiles(dir)),
        ]);
        return types?.ok ? hygiene : [types?.output ?? 'The type check did not run', ...hygiene];
      },
      /** Starts the preview and answers its address, once the first page is built. */
      async serve(): Promise<string> {
        const { url } = await preview.start();
        if (!url) throw new Error(`The preview of ${blueprint} did not start:\n${preview.recentLogs()}`);
        const page = await (await fetch(url)).text();
        // An app is built only when its script is asked for.
        const bundle = /<script src="([^"]+\.bundle[^"]*)"/.exec(page)?.[1];
        if (bundle) await (await fetch(new URL(bundle, url))).text();
        return url;
      },
      [Symbol.asyncDispose]: () => preview.stop(),
    };
  }
  return { create, close: () => git.stop() };
}
