import { endpointMode } from '../../../shared/products/products.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';

type Endpoint = Pick<ProjectRecord, 'mode' | 'kind'>;

export const endpointLabelKey = (record: Endpoint) => `workspace.${endpointMode(record)}` as const;

export const isAppProject = (record: Endpoint | undefined): boolean =>
  record !== undefined && endpointMode(record) === 'app';
