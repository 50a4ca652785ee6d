import { groupProducts, type ProductGroup, productIdOf } from '../../../shared/products.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import { makeStore, useStore } from '../../common/store.ts';

export interface ProductsState {
  projects: readonly ProjectRecord[];
  /** The first list has arrived. */
  projectsLoaded: boolean;
  selectedId?: string;
  lastEndpointByProduct: Readonly<Record<string, string>>;
}

export const products = makeStore<ProductsState>({
  projects: [],
  projectsLoaded: false,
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

export const useSelectedEndpoint = () => useStore(products, selectedEndpoint);
export const useSelectedProduct = () => useStore(products, selectedProduct);
