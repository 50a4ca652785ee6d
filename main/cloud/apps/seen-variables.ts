import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { ProjectSettings } from '../../projects/records/settings.ts';

type Settings = Pick<ProjectSettings, 'read' | 'update'>;

/**
 * The variables that this computer has seen in the cloud or sent there. One that the cloud lacks by now was deleted on
 * some computer, so the copy of it here must not bring it back.
 */
export async function seenVariables(
  settings: Settings,
  project: ProjectRecord,
  app: string,
): Promise<string[]> {
  const { seen } = await settings.read(project);
  return seen?.app === app ? seen.variables : [];
}

export async function noteSeen(
  settings: Settings,
  project: ProjectRecord,
  app: string,
  names: Iterable<string>,
): Promise<void> {
  const before = await seenVariables(settings, project, app);
  const variables = [...new Set([...before, ...names])];
  if (variables.length > before.length) await settings.update(project, { seen: { app, variables } });
}

/** Deleted here, it may be set anew here. */
export async function forgetSeen(
  settings: Settings,
  project: ProjectRecord,
  app: string,
  name: string,
): Promise<void> {
  const before = await seenVariables(settings, project, app);
  const variables = before.filter((other) => other !== name);
  if (variables.length < before.length) await settings.update(project, { seen: { app, variables } });
}
