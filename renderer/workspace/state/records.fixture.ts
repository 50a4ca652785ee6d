import type { WindowAttachment } from '../../../shared/bridge/chat.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';

export const record = (id: string, fields: Partial<ProjectRecord> = {}): ProjectRecord => ({
  id,
  name: id,
  slug: id,
  kind: 'web',
  template: 'web-next',
  dir: id,
  createdAt: '',
  updatedAt: '',
  ...fields,
});

/** Two products with one endpoint, and one with two. */
export const shop = record('shop');
export const blog = record('blog');
export const site = record('site');
export const app = record('app', { kind: 'mobile', productId: 'site' });

export const pictures = (count: number): WindowAttachment[] =>
  Array.from({ length: count }, (_, n) => ({
    name: `${n}.png`,
    mediaType: 'image/png',
    dataUrl: `data:${n}`,
    size: 0,
  }));
