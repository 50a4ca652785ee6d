import type { ProjectRecord } from '../../../shared/records/project.ts';

const marked = new Set<string>();

/** The project's next turn may change it, to mend what keeps it from being published. */
export const markPublishFix = (projectId: string): void => void marked.add(projectId);
export const clearPublishFix = (projectId: string): void => void marked.delete(projectId);
export const awaitsPublishFix = (projectId: string): boolean => marked.has(projectId);

/** A product that is only here to be published is talked about, not changed. Asking uses the mark up. */
export function publishTurnScenario({ id, source }: Pick<ProjectRecord, 'id' | 'source'>) {
  if (source?.kind !== 'publish') return undefined;
  return marked.delete(id) ? 'fix' : 'ask';
}
