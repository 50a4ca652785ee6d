import { useEffect, useRef, useState } from 'react';
import { velmora } from '../../common/bridge.ts';
import { friendlyError } from '../../common/errors/friendly-error.ts';
import { useAction } from '../../common/hooks/use-action.ts';
import { useT } from '../../common/language/locale.ts';
import { releaseMessages } from '../../messages/release/release-messages.ts';
import type { CloudAppState } from '../pieces/hooks/use-cloud-app.ts';
import { useWorkInFlight } from '../pieces/hooks/use-work-in-flight.ts';
import { hasEnded, outcomeOf, type PublishProgress } from './publish-progress.ts';
import type { SlugSuggestion } from './use-slug-suggestion.ts';

export interface WebPublish {
  /** Of the publish that is under way, else of the last one. */
  progress?: PublishProgress;
  publishing: boolean;
  /** Why it wasn't begun. */
  refusal: string;
  start(): void;
}

/** Starts a website's publish and follows it, also one that was begun elsewhere. */
export function useWebPublish(
  projectId: string,
  cloudApp: CloudAppState,
  name: SlugSuggestion,
  auto: boolean,
): WebPublish {
  const t = useT(releaseMessages);
  const { detail } = cloudApp;
  const [heard, setHeard] = useState<PublishProgress>();
  const [refusal, setRefusal] = useState('');
  const isWorkKnown = useWorkInFlight(projectId, (event) => {
    setHeard(event);
    if (event.finished) cloudApp.reload();
  });
  const { run: start, busy } = useAction(async () => {
    setRefusal('');
    try {
      if (await velmora.projectPristine(projectId)) return setRefusal(t('publish.pristineBlocked'));
      setHeard({ phase: 'packing' });
      const slug = detail ? undefined : name.slug.trim() || undefined;
      const answer = await velmora.publishStart(projectId, slug, name.auto);
      cloudApp.take(answer.detail);
      setHeard(outcomeOf(answer.deployment));
    } catch (failure) {
      setHeard({ phase: 'failed', error: friendlyError(failure) });
    }
  });
  const publishing = busy || (heard !== undefined && !hasEnded(heard.phase));

  // Decided once: a first publish waits for its name, and none is added to one that was running.
  const isDecided = useRef(false);
  useEffect(() => {
    if (isDecided.current || detail === undefined || !isWorkKnown) return;
    isDecided.current = true;
    if (auto && detail && !heard) start();
  }, [auto, detail, isWorkKnown, heard, start]);

  const progress = heard ?? (busy ? undefined : outcomeOf(detail?.deployments[0]));
  return { progress, publishing, refusal, start };
}
