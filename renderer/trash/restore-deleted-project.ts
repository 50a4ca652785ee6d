import type { ProjectRecord } from '../../shared/records/project.ts';
import { velmora } from '../ui/bridge.ts';
import { onWindowEvent, tellWindow } from '../ui/hooks/window-events.ts';

const projectRestoredEvent = 'tova:project-restored';

/** Brings a project back from the trash, and tells the whole window. */
export async function restoreDeletedProject(id: string): Promise<ProjectRecord> {
  const project = await velmora.restoreDeleted(id);
  tellWindow(projectRestoredEvent, project);
  return project;
}

/** Answers how to stop listening. */
export const onProjectRestored = (heard: (project: ProjectRecord) => void) =>
  onWindowEvent(projectRestoredEvent, heard);
