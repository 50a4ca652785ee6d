import { randomBytes } from 'node:crypto';
import { orStopped } from '../../../common/waiting/or-stopped.ts';
import type { ImportSpec } from '../../../shared/bridge/areas/projects.ts';
import { isLocale, type Locale } from '../../../shared/messages/languages.ts';
import type {
  EndpointMode,
  ProjectRecord,
  ProjectSource,
  SiteStrategy,
  WebFormat,
} from '../../../shared/records/project.ts';
import { appText } from '../../settings/language.ts';
import { copyWebsiteIntoApp, importCode } from '../import/import-code.ts';
import { writeProductLink } from '../product-link.ts';
import { editAppJson } from '../records/app-json.ts';
import { notInstalledError, type ProjectPrograms, type ProjectToolchain } from '../running/programs.ts';
import type { TakeLine } from '../running/run-logged.ts';
import { defaultBlueprint, languageDefaults, modeDefaults } from '../templates/defaults.ts';
import { InstallError, type InstantiateOptions, instantiateTemplate } from '../templates/instantiate.ts';

export type CreateStage = 'prepare' | 'template' | 'install';

/** The website that an app is made from. */
export interface FromWebSpec {
  /** May be empty for an app that is written anew. */
  siteUrl: string;
  strategy: SiteStrategy;
  /** When it is one of the user's own projects. */
  project?: Pick<ProjectRecord, 'id' | 'name' | 'dir'>;
}

export interface CreateProjectOptions {
  languages?: Locale[];
  defaultLanguage?: Locale;
  onStage?(stage: CreateStage): void;
  blueprint?: string;
  importFrom?: ImportSpec;
  fromWeb?: FromWebSpec;
  /** The product that the new endpoint joins. */
  productId?: string;
}

export interface ProjectGit {
  initRepo(dir: string): Promise<void>;
  saveAll(dir: string, message: string): Promise<string>;
}

export interface CreatingParts {
  templateRoot: string;
  toolchain: ProjectToolchain;
  programs: ProjectPrograms;
  git: ProjectGit;
}

export interface NewProject extends CreateProjectOptions {
  name: string;
  mode: EndpointMode;
  targets: WebFormat[];
  /** Where it goes: an empty folder. */
  slug: string;
  dir: string;
  onLog: TakeLine;
  signal?: AbortSignal;
}

export const newProjectId = (): string => randomBytes(8).toString('hex');

/** Fills the folder from a template and answers the record of what stands there. */
export async function createProject(parts: CreatingParts, project: NewProject): Promise<ProjectRecord> {
  const { name, mode, slug, dir, onLog, onStage, productId, blueprint, signal } = project;
  const { template, kind, targets } = modeDefaults(mode, project.targets);
  if (mode === 'app') onLog(appText('project.appFirstDownload'));
  onStage?.('prepare');
  const prepared = parts.toolchain.prepare(onLog).catch((error: unknown) => {
    console.warn('[projects] The project is made without the prepared packages:', error);
  });
  await orStopped(prepared, signal);
  const languages = languageDefaults(mode, project.languages?.filter(isLocale), project.defaultLanguage);
  const source = await fillWithSource(parts, project, () =>
    fillFromTemplate(parts, project, { name, slug, template, ...languages }),
  );
  await startHistory(parts.git, dir, 'init from template');
  signal?.throwIfAborted();
  const now = new Date().toISOString();
  const record: ProjectRecord = {
    id: newProjectId(),
    name,
    slug,
    kind,
    mode,
    targets,
    template,
    dir,
    createdAt: now,
    updatedAt: now,
    ...languages,
    ...(source ? { source } : {}),
    ...(blueprint ? { example: blueprint } : {}),
    ...(productId ? { productId } : {}),
  };
  await writeProductLink(record);
  return record;
}

async function fillFromTemplate(
  { templateRoot, toolchain }: CreatingParts,
  { mode, dir, onLog, onStage, blueprint, signal }: NewProject,
  values: Pick<InstantiateOptions, 'name' | 'slug' | 'template' | 'languages' | 'defaultLanguage'>,
): Promise<void> {
  onStage?.('template');
  try {
    await instantiateTemplate({
      ...values,
      targetDir: dir,
      templateRoot,
      nodeBin: toolchain.nodeBin,
      pnpmBin: toolchain.pnpmBin,
      env: toolchain.env(),
      installArgs: toolchain.installArgs(values.template),
      blueprint: defaultBlueprint(mode, blueprint),
      onLog,
      signal,
      onInstall: () => onStage?.('install'),
    });
  } catch (error) {
    throw error instanceof InstallError ? await notInstalledError(dir, error) : error;
  }
}

/** Later work counts on a first version to go back to. */
export async function startHistory(git: ProjectGit, dir: string, message: string): Promise<void> {
  await git.initRepo(dir);
  await git.saveAll(dir, message);
}

/** Makes the project, and adds what it begins from. */
async function fillWithSource(
  parts: CreatingParts,
  project: NewProject,
  makeProject: () => Promise<void>,
): Promise<ProjectSource | undefined> {
  const { dir, fromWeb, importFrom, onLog, signal } = project;
  if (fromWeb || !importFrom) {
    await makeProject();
    return fromWeb && takeOverWebsite(parts, project, fromWeb);
  }
  const result = await importCode(importFrom, dir, parts.toolchain.env(), onLog, { signal, makeProject });
  const secrets = result.secrets ? appText('project.importSecrets', { count: result.secrets }) : '';
  onLog(appText('project.importDone', { framework: result.framework, files: result.files, secrets }));
  return { kind: 'code', ...result };
}

async function takeOverWebsite(
  { programs }: CreatingParts,
  { dir, onLog }: NewProject,
  { siteUrl, strategy, project: website }: FromWebSpec,
): Promise<ProjectSource> {
  if (website) await copyWebsiteIntoApp(website.dir, dir, onLog);
  const isChanged = await editAppJson(dir, (settings) => {
    settings.extra = Object.assign({}, settings.extra, { siteUrl, siteSourceStrategy: strategy });
  });
  if (!isChanged) throw new Error('The template for apps has no app.json to write the address into.');
  if (strategy === 'shell') {
    onLog(appText('project.installShell'));
    await programs.runNode(dir, ['scripts/add-kit.mjs', 'webview'], onLog);
  }
  return website
    ? { kind: 'web', projectId: website.id, projectName: website.name, strategy, siteUrl }
    : { kind: 'site', strategy, siteUrl };
}
