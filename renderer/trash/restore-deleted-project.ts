import type { ProjectRecord } from '../../shared/records/project.ts';
import { velmora } from '../common/bridge.ts';

const projectRestoredEvent = 'tova:project-restored';

/** Brings a project back from the trash, and tells the whole window. */
export async function restoreDeletedProject(id: string): Promise<ProjectRecord> {
  const project = await velmora.restoreDeleted(id);
  window.dispatchEvent(new CustomEvent(projectRestoredEvent, { detail: project }));
  return project;
}

/** Answers how to stop listening. */
export function onProjectRestored(heard: (project: ProjectRecord) => void): () => void {
  const listener = (event: Event) => event instanceof CustomEvent && heard(event.detail);
  window.addEventListener(projectRestoredEvent, listener);
  return () => window.removeEventListener(projectRestoredEvent, listener);
}
