import { fieldOf } from '../../../shared/as-object.ts';
import type { CloudApp, CloudDeployment } from '../../../shared/records/publishing/cloud-app.ts';
import type { Cloud } from '../cloud.ts';
import { notFound, type Routes, textOf } from '../http/router.ts';
import { localeOf } from '../pages/frame.ts';
import { Deployments, type StoredDeployment } from './deployments.ts';
import { domainRoutes } from './domains.ts';
import { noticePage } from './notices.ts';

/** Publishing websites, and the servers of apps. */
export function websiteRoutes(cloud: Cloud): Routes {
  const { apps } = cloud;
  const deployments = new Deployments(cloud);

  /** Addresses are not kept: the cloud's changes with each start. */
  const withAddresses = (app: CloudApp, one: StoredDeployment): CloudDeployment => ({
    ...one.deployment,
    url: deployments.isLive(one) ? app.published_url : undefined,
    log_url: one.log ? `${cloud.address}/logs/${app.id}/${one.deployment.id}` : undefined,
  });
  const find = ({ appId = '', id }: Record<string, string>) => {
    const found = deployments.ofApp(appId).find(({ deployment }) => deployment.id === id);
    if (!found) throw notFound();
    return found;
  };

  apps.addDetail(({ app }) => ({
    deployments: deployments.ofApp(app.id).map((one) => withAddresses(app, one)),
  }));
  apps.onRemove(({ app }) => deployments.remove(app.id));
  cloud.onClose(() => deployments.close());

  return {
    'POST /api/apps/:appId/publish': apps.shared(async ({ body, locale }, stored) => {
      const sha = textOf(fieldOf(body.meta, 'git_sha')) || undefined;
      const begun = await deployments.begin(stored, { uploadId: body.upload_id, sha, locale });
      return { deployment: withAddresses(stored.app, begun) };
    }),
    'GET /api/apps/:appId/deployments/:id': apps.shared(({ params }, { app }) => ({
      deployment: withAddresses(app, find(params)),
    })),
    'GET /api/apps/:appId/source': apps.owned((_call, { app }) => {
      const archive = app.source && deployments.sourceOf(app.id);
      if (!archive) throw notFound();
      return { url: cloud.uploads.linkTo(archive) };
    }),
    'GET /logs/:appId/:id': (call) => noticePage('log', localeOf(call), find(call.params).log),
    ...domainRoutes(cloud),
  };
}
