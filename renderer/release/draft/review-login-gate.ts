import { useState } from 'react';
import type {
  ReleaseContent,
  ReleaseDraft,
  ReleaseWorkflow,
} from '../../../shared/records/publishing/release-workflow.ts';
import { lacksReviewLogin } from '../../../shared/release/review-login.ts';
import { velmora } from '../../ui/bridge.ts';
import { useLoaded } from '../../ui/hooks/use-loaded.ts';

export type ReviewLoginGate = 'ok' | 'missingAccount' | 'confirm' | 'mismatch' | 'unconfirmed';

/** What is still to be said about how a reviewer gets into the app. `likely`: its code seems to have a sign-in. */
function reviewLoginGate(content: Partial<ReleaseContent>, likely: boolean): ReviewLoginGate {
  const { login, reviewConfirmed } = content;
  if (lacksReviewLogin(content)) return 'missingAccount';
  if (reviewConfirmed) return 'ok';
  if (login === 'yes' || !likely) return 'confirm';
  return login === 'no' ? 'mismatch' : 'unconfirmed';
}

/** `saved` takes a draft that was just saved; it counts until the workflow has been read again. */
export function useReviewLoginGate(
  projectId: string,
  release: ReleaseWorkflow | undefined,
  enabled: boolean,
) {
  const features = useLoaded(enabled && projectId, async () =>
    enabled ? velmora.releaseFeatures(projectId) : undefined,
  );
  const [newer, setNewer] = useState<{ draft: ReleaseDraft; over?: ReleaseWorkflow }>();
  const likely = Boolean(features.value?.auth || features.value?.loginLikely);
  const draft = newer && newer.over === release ? newer.draft : release?.draft;
  const gate = enabled ? reviewLoginGate(draft?.content ?? {}, likely) : 'ok';
  return { gate, likely, draft, saved: (saved: ReleaseDraft) => setNewer({ draft: saved, over: release }) };
}
