import type { CloudPublishSource } from '../../../shared/records/product-code.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';

/** What the cloud keeps of a product out of a repository. An address that may hold a password stays here. */
export function cloudPublishSource({
  source,
  git,
}: Pick<ProjectRecord, 'source' | 'git'>): CloudPublishSource | null {
  if (source?.kind !== 'publish' || source.origin !== 'repo' || source.tova) return null;
  const url = source.url || git?.url;
  if (!url || !/^https:\/\/[^\s@]+$/.test(url)) return null;
  const { kind, origin, stack, appRoot, targets, identifiers } = source;
  const { webFramework, versionOverride, androidSigning } = source;
  return {
    kind,
    origin,
    url,
    ...(git?.branch && { branch: git.branch }),
    stack,
    appRoot,
    targets,
    identifiers,
    ...(webFramework && { webFramework }),
    ...(versionOverride && { versionOverride }),
    ...(androidSigning && { androidSigning }),
  };
}
