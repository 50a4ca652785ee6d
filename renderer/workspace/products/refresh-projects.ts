import type { ProjectRecord } from '../../../shared/records/project.ts';
import { velmora } from '../../ui/bridge.ts';
import { patch } from '../../ui/store.ts';
import { keepSnapshotsOf } from '../preview/loading/snapshots.ts';
import { products } from '../state/products.ts';

export async function refreshProjects(): Promise<ProjectRecord[]> {
  const projects = await velmora.listProjects();
  patch(products, { projects, projectsLoaded: true });
  keepSnapshotsOf(projects);
  return projects;
}
