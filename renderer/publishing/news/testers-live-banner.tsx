import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { velmora } from '../../ui/bridge.ts';
import { LinkButton } from '../../ui/controls/button.tsx';
import { useStored } from '../../ui/hooks/stored.ts';
import { usePolling } from '../../ui/hooks/time/use-polling.ts';
import { useLoaded } from '../../ui/hooks/use-loaded.ts';
import { useT } from '../../ui/language/locale.ts';
import { Banner } from '../../ui/notices/notice.tsx';

const testersLiveCheckMs = 30 * 60_000;

/** Tells once for each approval that Google has let the testers in. */
export function TestersLiveBanner({ projectId, appName }: { projectId: string; appName: string }) {
  const t = useT(workspaceMessages);
  const review = useLoaded(projectId, async () => (await velmora.releaseWorkflow(projectId)).testersReview);
  usePolling(review.reload, testersLiveCheckMs);
  const [seen, setSeen] = useStored(`tova-testers-live-seen:${projectId}`);
  const liveAt = review.value?.state === 'live' ? review.value.liveAt : undefined;
  if (!liveAt || liveAt === seen) return null;
  return (
    <Banner
      tone="success"
      live
      action={<LinkButton onClick={() => setSeen(liveAt)}>{t('release.testersLiveOk')}</LinkButton>}
    >
      {t('release.testersLiveBanner', { name: appName })}
    </Banner>
  );
}
