import { cutText } from '../../shared/text/cut-text.ts';
import { modelServices } from '../cloud/endpoints/account.ts';

/** The project that the cloud counts a call for. */
export interface ProjectTag {
  cloudAppId?: string;
  projectId: string;
  projectName: string;
}

/** Where calls of a model, or of the web tools, go. */
export interface Route {
  apiKey: string;
  /** The vendor's own when absent. */
  baseURL?: string;
  headers?: Record<string, string>;
  fetch?: typeof fetch;
}

/** No credential: the model client insists on a key, and the cloud's transport puts the person's token in its place. */
const placeholderKey = 'cloud-proxy';

export function cloudModelHeaders({
  cloudAppId,
  projectId,
  projectName,
}: ProjectTag): Record<string, string> {
  return {
    ...(cloudAppId && { 'x-tova-app': cloudAppId }),
    'x-tova-project': projectId,
    'x-tova-project-name': encodeURIComponent(cutText(projectName, 80).toWellFormed()),
  };
}

export function cloudRoute(
  service: keyof typeof modelServices,
  cloudUrl: string,
  llmFetch: typeof fetch,
  tag?: ProjectTag,
): Route & { baseURL: string } {
  return {
    apiKey: placeholderKey,
    baseURL: cloudUrl + modelServices[service],
    headers: tag && cloudModelHeaders(tag),
    fetch: llmFetch,
  };
}

/** Where the web tools are for somebody with a key of their own. */
export const ownToolsAddress = (baseURL: string): string =>
  `${baseURL.replace(/\/+$/, '').replace(/\/v1$/, '')}/v1/tools`;
