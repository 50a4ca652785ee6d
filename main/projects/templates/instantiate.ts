import { cp, mkdir, readdir, readFile } from 'node:fs/promises';
import { join, relative, sep } from 'node:path';
import { renameOver } from '../../../common/files/writing/replace-file.ts';
import { runLogged, type TakeLine } from '../running/run-logged.ts';
import type { TemplateName } from './defaults.ts';
import { replacePlaceholders, type TemplateValues } from './placeholders.ts';

export interface InstantiateOptions extends TemplateValues {
  template: TemplateName;
  targetDir: string;
  templateRoot: string;
  nodeBin: string;
  pnpmBin: string;
  env: NodeJS.ProcessEnv;
  installArgs: readonly string[];
  blueprint?: string;
  onLog: TakeLine;
  /** The files stand; from now on packages are installed. */
  onInstall?(): void;
  signal?: AbortSignal;
}

/** The files are there, their packages are not. */
export class InstallError extends Error {}

const templateRegistry: Record<TemplateName, { kind: 'web' | 'mobile'; status: 'ready' }> = {
  'web-next': { kind: 'web', status: 'ready' },
  'mobile-expo': { kind: 'mobile', status: 'ready' },
};

/** Folders that working in the template itself leaves behind. */
const leftOut = new Set(['node_modules', '.git', '.next', '.expo', '.pnpm-store']);

/** Makes a project out of a template, in a folder that is new or empty. */
export async function instantiateTemplate(options: InstantiateOptions): Promise<{ dir: string }> {
  const { template, targetDir, templateRoot, blueprint } = options;
  if (templateRegistry[template]?.status !== 'ready')
    throw new Error(`template ${template} not available yet`);
  const source = join(templateRoot, template);
  await mkdir(targetDir, { recursive: true });
  if ((await readdir(targetDir)).length) throw new Error(`${targetDir} holds files already`);
  await cp(source, targetDir, {
    recursive: true,
    filter: (path) => isPartOfTemplate(relative(source, path)),
  });
  await renameOver(join(targetDir, 'gitignore'), join(targetDir, '.gitignore'));
  if (blueprint) await applyBlueprint(blueprint, options);
  await replacePlaceholders(targetDir, options);
  options.onInstall?.();
  await install(options);
  return { dir: targetDir };
}

function isPartOfTemplate(path: string): boolean {
  const names = path.split(sep);
  return names[0] !== 'blueprints' && !names.some((name) => leftOut.has(name));
}

const blueprintIdPattern = /^[a-z0-9][a-z0-9-]*$/;

async function applyBlueprint(id: string, options: InstantiateOptions): Promise<void> {
  const { template, templateRoot, targetDir: cwd, nodeBin, env, onLog } = options;
  if (!blueprintIdPattern.test(id)) throw new Error(`invalid blueprint id: ${id}`);
  const folder = join(templateRoot, template, 'blueprints', id);
  const { kits = [] }: { kits?: string[] } = JSON.parse(
    await readFile(join(folder, 'blueprint.json'), 'utf8'),
  );
  for (const kit of kits) {
    const { code, output } = await runLogged(nodeBin, ['scripts/add-kit.mjs', kit], { cwd, env, onLog });
    if (code !== 0) throw new Error(`add-kit ${kit} failed (exit ${code}):\n${output}`);
  }
  await cp(join(folder, 'files'), cwd, { recursive: true });
}

async function install({
  targetDir: cwd,
  pnpmBin,
  env,
  installArgs,
  onLog,
  signal,
}: InstantiateOptions): Promise<void> {
  onLog('installing dependencies…');
  let result = await runLogged(pnpmBin, installArgs, { cwd, env, onLog, signal });
  signal?.throwIfAborted();
  if (result.code !== 0 && installArgs.includes('--offline')) {
    onLog('offline install failed, retrying online…');
    const online = installArgs.map((arg) => (arg === '--offline' ? '--prefer-offline' : arg));
    result = await runLogged(pnpmBin, online, { cwd, env, onLog, signal });
  }
  if (result.code !== 0)
    throw new InstallError(`pnpm install failed (exit ${result.code}):\n${result.output}`);
}
