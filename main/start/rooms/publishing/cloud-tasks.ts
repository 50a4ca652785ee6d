import { playStore } from '../../../../shared/bridge/areas/release/play-store.ts';
import { publish } from '../../../../shared/bridge/areas/release/publish.ts';
import { type LocalTaskNeeds, runLocalTask } from '../../../cloud/tasks/local-task.ts';
import { type RemoteBuildNeeds, runCloudBuildTask } from '../../../cloud/tasks/remote-build.ts';
import { taskFailure } from '../../../cloud/tasks/task-failure.ts';
import { createTaskPoller } from '../../../cloud/tasks/task-poller.ts';
import type { House } from '../../shell.ts';
import type { Account } from '../account.ts';
import type { Publishing } from './publishing.ts';

/** Does what was asked for away from this computer, with the operations that the window uses. */
export function startCloudTaskPoller(
  { application, registry, window }: House,
  { account: { cloud, session }, publishing }: { account: Account; publishing: Publishing },
) {
  const { parts, build } = publishing;
  const needs: RemoteBuildNeeds & LocalTaskNeeds = {
    async findProjectByCloudApp(appId) {
      const ids = (await parts.projects.list()).map(({ id }) => id);
      const apps = await Promise.all(ids.map((id) => parts.cloudAppIdOf(id).catch(() => null)));
      return ids[apps.indexOf(appId)];
    },
    build: (projectId, platform) => build(projectId, platform, { unattended: true }),
    notify: (event) => window.push(publish.onPublishRemoteBuild, event),
    check: (projectId) => registry.call(publish.publishCheck, projectId, false),
    captureShots: ({ projectId, max, language, device }) =>
      registry.call(playStore.captureReleaseShots, projectId, max ?? 6, language, device),
    uploadShot: (projectId, screenshot) =>
      registry.call(playStore.uploadReleaseScreenshot, projectId, screenshot),
  };
  const poller = createTaskPoller({
    cloud,
    signedIn: () => Boolean(session.state().user),
    runBuild: (task) => runCloudBuildTask(needs, task).catch(taskFailure),
    runLocal: (task) => runLocalTask(needs, task),
  });
  poller.start();
  application.onQuit('will', poller.stop);
  return poller;
}
