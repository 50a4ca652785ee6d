import { appendFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { PublishPlatform, PublishSource, StackCandidate } from '../../../shared/records/product-code.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { PublishCreateRequest } from '../../../shared/records/publishing/publishing.ts';
import { cutText } from '../../../shared/text/cut-text.ts';
import { messageOf } from '../../operations/errors.ts';
import { newProjectId } from '../../projects/creating/create-project.ts';
import type { ProjectManager, ProjectPlace } from '../../projects/manager.ts';
import { installNotes } from '../../projects/running/programs.ts';
import type { TakeLine } from '../../projects/running/run-logged.ts';
import { detectWebProject } from '../../projects/stack/web-project.ts';
import { currentLocale } from '../../settings/language.ts';
import type { PublishingParts } from '../board/parts.ts';
import { PublishError } from '../errors.ts';
import type { PublishStaging, StagedEntry } from './publish-staging.ts';

export type CreatingParts = Pick<PublishingParts, 'projects' | 'creds' | 'log'>;

export const canGoTo = (candidate: StackCandidate, target: PublishPlatform): boolean =>
  ({ web: candidate.webDeployable, android: candidate.android, ios: candidate.iosBuildable })[target];

/** Makes a project of a staged product. */
export async function createPublishProject(
  { projects, creds, log }: CreatingParts,
  staging: PublishStaging,
  request: PublishCreateRequest,
  id = newProjectId(),
): Promise<ProjectRecord> {
  const entry = staging.get(request.token);
  const candidate = entry?.candidates.find(({ appRoot }) => appRoot === request.appRoot);
  if (!entry || !candidate) throw new PublishError('pubw.err.expired');
  const source = sourceOf(entry, candidate, request);
  const name = cutText(request.name.trim(), 60) || 'app';

  if (entry.origin === 'url') {
    const fromWeb = { siteUrl: entry.siteUrl, strategy: 'shell' } as const;
    const app = await projects.create(name, 'app', [], log, { fromWeb, languages: [currentLocale()] });
    await staging.discard(request.token);
    return projects.changeSource(app.id, () => source);
  }
  const project = await projects.addNew(name, isNative(source) ? 'app' : 'web', async (place) => {
    await staging.promote(request.token, place.dir);
    const record = newRecord(id, name, place, source);
    const isWebsite = candidate.webDeployable && candidate.appRoot === '.';
    const external = isWebsite ? await detectWebProject(place.dir) : undefined;
    return {
      ...record,
      ...(external && { external }),
      ...(entry.origin === 'repo' && { git: { url: entry.url, branch: entry.branch } }),
    };
  });
  const tell = (error: unknown) => log(messageOf(error));
  if (entry.origin === 'repo' && entry.typedToken) await creds.set(project.id, entry.typedToken).catch(tell);
  if (project.external?.devScript) install(projects, project, log).catch(tell);
  return project;
}

function sourceOf(
  entry: StagedEntry,
  candidate: StackCandidate,
  { targets: wanted, androidSigning }: PublishCreateRequest,
): PublishSource {
  const targets = [...new Set(wanted)].filter((target) => canGoTo(candidate, target));
  if (targets.length === 0) throw new PublishError('pubw.err.noTarget');
  const { stack, appRoot, identifiers, webFramework } = candidate;
  const code = {
    kind: 'publish' as const,
    stack,
    appRoot,
    targets,
    identifiers,
    ...(webFramework && { webFramework }),
    ...(androidSigning && targets.includes('android') && { androidSigning }),
  };
  if (entry.origin === 'repo') return { ...code, origin: 'repo', url: entry.url };
  if (entry.origin === 'folder') return { ...code, origin: 'folder', folder: entry.folder };
  return { ...code, origin: 'url', siteUrl: entry.siteUrl };
}

const isNative = ({ targets }: PublishSource) => targets.some((target) => target !== 'web');

function newRecord(id: string, name: string, place: ProjectPlace, source: PublishSource): ProjectRecord {
  const now = new Date().toISOString();
  return {
    id,
    name,
    ...place,
    ...(isNative(source)
      ? { kind: 'mobile', mode: 'app', targets: [] }
      : { kind: 'web', mode: 'web', targets: ['pc', 'h5'] }),
    template: 'external',
    createdAt: now,
    updatedAt: now,
    // Nobody asks what it speaks: most likely the person's own language.
    languages: [currentLocale()],
    defaultLanguage: currentLocale(),
    source,
  };
}

async function install(projects: ProjectManager, project: ProjectRecord, log: TakeLine): Promise<void> {
  const { dir } = project;
  await appendFile(join(dir, '.git', 'info', 'exclude'), `\n${installNotes(dir).join('\n')}\n`);
  await projects.programs.installDeps(project, log);
}
