import {
  groupProducts,
  type ProductGroup,
  productIdOf,
  sameProduct,
} from '../../../shared/products/products.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import { makeStore, useStore } from '../../ui/store.ts';
import { startState } from './start-state.ts';

export interface ProductsState {
  projects: readonly ProjectRecord[];
  /** The first list has arrived. */
  projectsLoaded: boolean;
  selectedId?: string;
  lastEndpointByProduct: Readonly<Record<string, string>>;
  /** A product is getting its website. */
  addingEndpoint?: boolean;
}

export const products = makeStore<ProductsState>({
  projects: startState.projects ?? [],
  projectsLoaded: startState.projects !== undefined,
  lastEndpointByProduct: {},
});

const grouped = new WeakMap<readonly ProjectRecord[], ProductGroup[]>();

/** The same groups for as long as the list stays the same. */
export function productGroups({ projects }: ProductsState = products.get()): ProductGroup[] {
  const groups = grouped.get(projects) ?? groupProducts(projects);
  grouped.set(projects, groups);
  return groups;
}

export const selectedEndpoint = (state: ProductsState = products.get()): ProjectRecord | undefined =>
  state.projects.find((project) => project.id === state.selectedId);

export function selectedProduct(state: ProductsState = products.get()): ProductGroup | undefined {
  const selected = selectedEndpoint(state);
  return selected && productGroups(state).find((group) => group.id === productIdOf(selected));
}

export const findProject = (projectId: string): ProjectRecord | undefined =>
  products.get().projects.find((project) => project.id === projectId);

/** The product of an endpoint; one that the list doesn't hold stands alone. */
export function productOf(record: ProjectRecord): ProductGroup {
  const id = productIdOf(record);
  const listed = productGroups().find((group) => group.id === id);
  return listed ?? { id, name: record.name, root: record, endpoints: [record] };
}

export const isSelected = (projectId: string): boolean => products.get().selectedId === projectId;
export const isInSelectedProduct = (record: ProjectRecord): boolean =>
  sameProduct(record, selectedEndpoint());

export function changeProject(projectId: string, fields: Partial<ProjectRecord>): void {
  const changed = (project: ProjectRecord) =>
    project.id === projectId ? { ...project, ...fields } : project;
  products.set((now) => ({ ...now, projects: now.projects.map(changed) }));
}

export const useSelectedEndpoint = () => useStore(products, selectedEndpoint);
/** Only here to be published: the agent answers questions about it, and changes it when the release page asks. */
export const useIsBroughtIn = () => useSelectedEndpoint()?.source?.kind === 'publish';
export const useSelectedProduct = () => useStore(products, selectedProduct);

/** There is no product yet: the start page stands in for chat and preview. */
export const showStart = ({ projects, projectsLoaded }: ProductsState): boolean =>
  projectsLoaded && projects.length === 0;
