import type { ProjectRecord } from '../../../../shared/records/project.ts';
import { useCloudApp } from '../../../release/cloud-app/use-cloud-app.ts';
import { velmora } from '../../../ui/bridge.ts';
import { useSecondTick } from '../../../ui/hooks/time/use-second-tick.ts';
import { useLoaded } from '../../../ui/hooks/use-loaded.ts';
import { shareDone } from '../publish-progress.ts';
import { useSlugSuggestion } from '../use-slug-suggestion.ts';
import { useWebPublish } from '../use-web-publish.ts';
import { boatAt, isOnline, momentOf, standingOf } from './moment.ts';

export type Launch = ReturnType<typeof useLaunch>;

interface LaunchOptions {
  /** It leaves by itself. */
  auto?: boolean;
  onTaken?(): void;
}

/** A website on its way to its visitors: where it stands, and how to send it. */
export function useLaunch(project: ProjectRecord, { auto, onTaken }: LaunchOptions = {}) {
  const cloudApp = useCloudApp(project.id);
  const name = useSlugSuggestion(project.name, project.slug);
  const isElsewhere = useLoaded(project.id, () => velmora.liveElsewhere(project.id)).value;
  const publish = useWebPublish(project.id, cloudApp, name, auto, onTaken);
  const { progress } = publish;
  const standing = standingOf(cloudApp.detail, isElsewhere);
  const moment = momentOf(cloudApp, publish, standing);
  useSecondTick(moment === 'working');
  const share = progress ? shareDone(progress, Date.now()) : 0;
  const boat = boatAt(moment, share, isOnline(cloudApp.detail));
  return { project, cloudApp, name, publish, standing, moment, share, boat };
}
