import { mkdtemp, rm } from 'node:fs/promises';
import { join } from 'node:path';
import type { VelmoraBridge } from '../../../shared/bridge/index.ts';
import type { PublishPlatform } from '../../../shared/records/product-code.ts';
import type { PublishEvent, StagingSource } from '../../../shared/records/publishing/publishing.ts';
import { makeCloudApps } from '../../cloud/apps/ensure-cloud-app.ts';
import { signedInClient } from '../../cloud/client.fixture.ts';
import { PublishClient } from '../../cloud/endpoints/publish-client.ts';
import { quietRegistry } from '../../operations/registry.fixture.ts';
import { makeProjects, writeFiles } from '../../projects/projects.fixture.ts';
import { ProjectSettings } from '../../projects/records/settings.ts';
import type { PnpmResult } from '../builds/preparing/pnpm.ts';
import { registerPublishing } from '../register-publishing.ts';
import { WorkInFlight } from '../work-in-flight.ts';
import type { PublishingParts } from './parts.ts';

export const expoApp = (version = '1.2.0', at = '', dependencies = {}) => ({
  [`${at}package.json`]: JSON.stringify({ name: 'tide', dependencies: { expo: '54', ...dependencies } }),
  [`${at}app.json`]: JSON.stringify({
    expo: {
      name: 'Tide',
      version,
      android: { package: 'com.tide.app', versionCode: 12 },
      ios: { bundleIdentifier: 'com.tide.app' },
    },
  }),
});

const unused = () => Promise.reject(new Error('The board has no use for this'));

/** For tests: the board with real projects and git, against a local cloud. Only pnpm and the dialogs are played. */
export async function openBoard(cloudUrl: string, accessToken: string) {
  const { root, git, projects } = await makeProjects();
  const cloud = signedInClient(cloudUrl, accessToken);
  const settings = new ProjectSettings(() => 'model');
  const user = { id: 'nina', email: null };
  const session = { state: () => ({ user, cloudUrl, llmRoute: 'cloud' as const }) };
  const registry = quietRegistry();
  const outside = {
    busy: new Set<string>(),
    tokens: new Map<string, string>(),
    events: [] as PublishEvent[],
    reports: [] as string[],
    chosenFile: undefined as string | undefined,
    githubToken: undefined as string | undefined,
    pnpm: async (_args: readonly string[]): Promise<PnpmResult> => ({ code: 0, out: '' }),
  };
  const parts: PublishingParts = {
    handle: registry.registerHandler,
    projects,
    git,
    settings,
    cloud,
    client: new PublishClient(cloud),
    inFlight: new WorkInFlight({
      push: (event) => outside.events.push(event),
      isPristine: async () => false,
      replacesForeign: async () => false,
      askToReplace: async () => true,
    }),
    hooks: {},
    templateRoot: join(import.meta.dirname, '../../../packages/templates'),
    version: '1.0.0',
    downloads: root,
    runPnpm: (_dir, args) => outside.pnpm(args),
    dialogs: { open: async () => (outside.chosenFile ? [outside.chosenFile] : []), save: unused },
    isBusy: (id) => outside.busy.has(id),
    ...makeCloudApps({ cloud, session, projects, settings }),
    creds: { set: async (id, token = '') => void outside.tokens.set(id, token) },
    touched() {},
    repoToken: async ({ id }) => outside.tokens.get(id),
    report: ({ message }) => outside.reports.push(message),
    followBranch: unused,
    githubToken: async () => outside.githubToken,
    pullLinked: async () => undefined,
    webUrl: async () => null,
    userEmail: () => null,
    draftModel: unused,
    auxModel: unused,
    redeployBackend: unused,
    log() {},
    cloudChanged() {},
    listingSaved() {},
    published() {},
  };
  const publishing = registerPublishing(parts);
  const bridge = new Proxy({} as VelmoraBridge, {
    get:
      (_bridge, member: string) =>
      (...args: unknown[]) =>
        registry.answer(member, args, { closed: true, push() {} }),
  });

  const makeFolder = async (files: Record<string, string>) =>
    writeFiles(await mkdtemp(join(root, 'code-')), files);

  /** Its first app becomes a project. */
  async function bringIn(source: StagingSource, targets: PublishPlatform[] = ['android', 'ios']) {
    const { token, candidates, suggestedName } = await bridge.publishPrepare(source);
    const appRoot = candidates.find(({ stack }) => stack !== 'web')?.appRoot ?? '.';
    return bridge.publishCreate({ token, name: suggestedName, appRoot, targets });
  }

  async function close() {
    await git.stop();
    await rm(root, { recursive: true, force: true, maxRetries: 5 });
  }
  return { ...publishing, parts, settings, bridge, outside, makeFolder, bringIn, close };
}
