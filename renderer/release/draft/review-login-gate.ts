import { useState } from 'react';
import type {
  ReleaseContent,
  ReleaseDraft,
  ReleaseWorkflow,
} from '../../../shared/records/publishing/release-workflow.ts';
import { velmora } from '../../ui/bridge.ts';
import { useLoaded } from '../../ui/hooks/use-loaded.ts';

export type ReviewLoginGate = 'ok' | 'missingAccount' | 'confirm' | 'mismatch' | 'unconfirmed';

/** What is still to be said about how a reviewer gets into the app. `likely`: its code seems to have a sign-in. */
function reviewLoginGate(content: ReleaseContent | undefined, likely: boolean): ReviewLoginGate {
  const { login, reviewLogin, reviewConfirmed } = content ?? {};
  if (login === 'yes' && !(reviewLogin?.username.trim() && reviewLogin.password)) return 'missingAccount';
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
  const gate = enabled ? reviewLoginGate(draft?.content, likely) : 'ok';
  return { gate, likely, draft, saved: (saved: ReleaseDraft) => setNewer({ draft: saved, over: release }) };
}
