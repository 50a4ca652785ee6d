import { homedir } from 'node:os';
import { join } from 'node:path';
import { after } from '../../common/sleep.ts';
import type { Application } from '../../desktop/application.ts';
import { app } from '../../shared/bridge/app.ts';
import { chat } from '../../shared/bridge/chat.ts';
import type { ProjectRecord } from '../../shared/records/project.ts';
import type { SessionEvent } from '../../shared/records/session-event.ts';
import type { CloudClient } from '../cloud/client.ts';
import { registerFileOperations } from '../files/operations.ts';
import { createGit } from '../git/git.ts';
import type { OperationRegistry } from '../operations/registry.ts';
import { makeStartPreview, registerPreviewOperations } from '../preview/operations.ts';
import { Previews } from '../preview/previews.ts';
import { killOrphanPreviews } from '../preview/server/left-overs.ts';
import { BusyProducts } from '../projects/busy-products.ts';
import { ProjectManager } from '../projects/manager.ts';
import { registerProjectOperations } from '../projects/operations.ts';
import { ProjectSettings } from '../projects/settings.ts';
import { createToolchain, type ToolchainManager } from '../toolchain/toolchain.ts';
import type { Shell } from './start-app.ts';
import type { WindowSlot } from './window-slot.ts';

const templatesFolder = ({ packaged, folders }: Application) =>
  packaged ? join(folders.resources, 'templates') : join(folders.program, 'packages', 'templates');

export const findToolchain = (application: Application): Promise<ToolchainManager> =>
  createToolchain({ ...application.folders, templates: templatesFolder(application) });

/** The store of packages fills beside everything else; a new project waits for it if it must. */
export function prepareStore(
  toolchain: ToolchainManager,
  registry: OperationRegistry,
  window: WindowSlot,
): void {
  toolchain.onSeed((state) => window.push(app.onSeedState, state));
  registry.registerDirect(app.seedState, () => toolchain.seed());
  // The window hears of a failure through the state of the store.
  registry.registerDirect(app.seedRetry, () => toolchain.prepare().catch(() => {}));
  after(3_000, () => {
    toolchain.prepare().catch((error: unknown) => console.warn('[runtime] 离线依赖包准备失败', error));
  });
}

export type OpenedProjects = Awaited<ReturnType<typeof openProjects>>;

/** Opens the projects of this computer, tidied up after an earlier run. */
export async function openProjects(
  { application, desktop }: Shell,
  toolchain: ToolchainManager,
  defaultModelId: () => string,
) {
  const git = createGit({ noteForAgent: () => {} });
  const projects = new ProjectManager({
    root: process.env.VELMORA_PROJECTS_ROOT || join(homedir(), 'Velmora', 'projects'),
    templateRoot: templatesFolder(application),
    toolchain,
    git,
    toSystemTrash: (path) => desktop.trash(path),
  });
  const ended = await killOrphanPreviews();
  if (ended > 0) console.log(`[preview] ended ${ended} servers of an earlier run`);
  try {
    const cleared = await projects.recover();
    if (cleared > 0) console.log(`[projects] removed ${cleared} half-made projects of an earlier run`);
  } catch (error) {
    console.warn('[projects] An earlier run could not be tidied up after:', error);
  }
  try {
    const dropped = await projects.dedupe();
    if (dropped > 0) console.log(`[projects] dropped ${dropped} duplicate entries`);
  } catch (error) {
    console.warn('[projects] 去重失败', error);
  }
  application.onQuit('will', () => git.stop());
  return { git, projects, settings: new ProjectSettings(defaultModelId) };
}

export interface ProjectOperationParts extends OpenedProjects {
  shell: Shell;
  toolchain: ToolchainManager;
  registry: OperationRegistry;
  window: WindowSlot;
  cloud: CloudClient;
}

/** Everything the window can do with projects, their files and their previews. */
export function offerProjects(parts: ProjectOperationParts): void {
  const { shell, toolchain, registry, window, cloud, projects, settings } = parts;
  const { application, desktop } = shell;
  const handle = registry.registerHandler;
  const send = (event: SessionEvent) => window.push(chat.onSessionEvent, event);
  const findProject = (id: string) => projects.get(id);
  // No agent works on a project yet.
  const isBusy = () => false;

  const previews = new Previews({ tools: toolchain, isBusy, send });
  const startPreview = makeStartPreview({
    previews,
    isBusy,
    needsExpoUpgrade: (project) => projects.needsExpoUpgrade(project),
    upgradeExpo: (project) =>
      projects.upgradeExpo(project, (line) =>
        send({ projectId: project.id, event: { type: 'scaffold_log', line } }),
      ),
  });
  registerPreviewOperations({
    handle,
    previews,
    startPreview,
    findProject,
    mainPage: () => window.current ?? { capture: async () => undefined },
  });
  application.onQuit('before', () => void previews.stopAll());
  application.onQuit('will', previews.startReaper());

  registerFileOperations({ handle, findProject, desktop });
  registerProjectOperations({
    handle,
    projects,
    settings,
    busy: new BusyProducts(() => undefined),
    emit: send,
    desktop,
    sessions: {
      dispose: (id) => previews.dispose(id),
      setLanguages: () => {},
      // Recorded products stand in for finished ones.
      hasWorkedOn: async () => cloud.replay !== null,
      show: (id) => previews.recency.touch(id),
    },
    cloud: {
      publishedUrl: async (_website: ProjectRecord, { cloudAppId }) =>
        cloudAppId ? ((await cloud.getApp(cloudAppId)).app.published_url ?? undefined) : undefined,
      // Projects are not copied to the cloud yet.
      forget: async () => {},
      schedule: () => {},
    },
  });
}
