import type { PictureFacts } from '../../../../shared/png-facts.ts';

export type IconIssue = 'missing' | 'default' | 'size' | 'alpha';

export function iconIssues({ w, h, hasAlpha }: PictureFacts, isDefault: boolean): IconIssue[] {
  const found = { default: isDefault, size: w !== h || w < 1024, alpha: hasAlpha };
  return (['default', 'size', 'alpha'] as const).filter((issue) => found[issue]);
}
