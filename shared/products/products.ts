import type { ProductScope } from '../records/chat-message.ts';
import type { PublishSource } from '../records/product-code.ts';
import type { EndpointMode, ProjectRecord } from '../records/project.ts';

type Endpoint = Pick<ProjectRecord, 'mode' | 'kind'>;

export const endpointMode = ({ mode, kind }: Endpoint): EndpointMode =>
  mode ?? (kind === 'mobile' ? 'app' : 'web');

/** The side of its product that an endpoint is. A game is the website. */
export const sideOf = (endpoint: Endpoint): 'web' | 'app' =>
  endpointMode(endpoint) === 'app' ? 'app' : 'web';

export const isInScope = (scope: ProductScope, endpoint: Endpoint): boolean =>
  scope === 'both' || scope === sideOf(endpoint);

/** What a finished product was brought in from, to be published; null for one that is made here. */
export const publishSourceOf = ({ source }: Pick<ProjectRecord, 'source'>): PublishSource | null =>
  source?.kind === 'publish' ? source : null;

/** An app that is made here comes with a server, which goes live before it. */
export const hasOwnServer = (project: Pick<ProjectRecord, 'template' | 'source'>): boolean =>
  project.template === 'mobile-expo' && !publishSourceOf(project);

/** The product that an endpoint belongs to: another one's, or its own. */
export function productIdOf({ id, productId, source }: Pick<ProjectRecord, 'id' | 'productId' | 'source'>) {
  return productId ?? (source?.kind === 'web' ? source.projectId : id);
}

/** A product with its website or game and its app. */
export interface ProductGroup {
  id: string;
  name: string;
  root: ProjectRecord;
  /** Apps last. */
  endpoints: ProjectRecord[];
}

export function groupProducts(records: readonly ProjectRecord[]): ProductGroup[] {
  return [...Map.groupBy(records, productIdOf)].map(([id, members]) => {
    const endpoints = (['web', 'app'] as const).flatMap((side) =>
      members.filter((record) => sideOf(record) === side),
    );
    const root = endpoints.find((record) => record.id === id) ?? (endpoints[0] as ProjectRecord);
    return { id, name: root.name, root, endpoints };
  });
}

type Endpoints = Pick<ProductGroup, 'endpoints'>;

/** A product's website or game. */
export const websiteOf = ({ endpoints }: Endpoints): ProjectRecord | undefined =>
  endpoints.find((record) => sideOf(record) === 'web');

export const appOf = ({ endpoints }: Endpoints): ProjectRecord | undefined =>
  endpoints.find((record) => sideOf(record) === 'app');

/** Where a product opens. */
export const defaultEndpoint = (product: ProductGroup): ProjectRecord => websiteOf(product) ?? product.root;

export const sameProduct = (one: ProjectRecord | undefined, other: ProjectRecord | undefined): boolean =>
  one !== undefined && other !== undefined && productIdOf(one) === productIdOf(other);

export async function findProduct(
  projects: { list(): Promise<ProjectRecord[]> },
  projectId: string,
): Promise<ProductGroup | undefined> {
  const groups = groupProducts(await projects.list());
  return groups.find((group) => group.endpoints.some((record) => record.id === projectId));
}
