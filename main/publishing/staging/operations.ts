import { publish } from '../../../shared/bridge/areas/release/publish.ts';
import type { PublishingParts } from '../board/parts.ts';
import { createPublishProject } from './create-publish-project.ts';
import type { PublishStaging } from './publish-staging.ts';

export function registerStaging(parts: PublishingParts & { staging: PublishStaging }): void {
  const { handle, log, staging } = parts;
  handle(publish.publishPrepare, (_page, source) =>
    parts.projects.stoppable((signal) => staging.prepare(source, log, signal)),
  );
  handle(publish.publishDiscard, (_page, token) => staging.discard(token));
  handle(publish.publishCreate, (_page, request) => createPublishProject(parts, staging, request));
}
