import './chat-column.css';
import { lazy, memo, Suspense, useEffect } from 'react';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { LinkButton } from '../../ui/controls/button.tsx';
import { useT } from '../../ui/language/locale.ts';
import { Banner } from '../../ui/notices/notice.tsx';
import { useStore } from '../../ui/store.ts';
import { SyncBanners } from '../cloud/sync/sync-banners.tsx';
import { ExpiredBanner } from '../expired-banner.tsx';
import { IdeaPanel } from '../ideas/idea-panel.tsx';
import { openEnvSettings } from '../manage/open-manage.ts';
import { isAppProject } from '../products/endpoint-kind.ts';
import { cloud } from '../state/cloud.ts';
import { useEndpoint } from '../state/endpoint.ts';
import { useSelectedEndpoint, useSelectedProduct } from '../state/products.ts';
import { Composer } from './composer/composer.tsx';
import { ChatDialogs } from './dialogs/chat-dialogs.tsx';
import { ChatHead } from './head/chat-head.tsx';
import { MessageList } from './messages/list/message-list.tsx';
import { loadMarkdown } from './reply/markdown.tsx';
import { Tasks } from './tasks/tasks.tsx';

const TestersLiveBanner = lazy(async () => ({
  default: (await import('../../publishing/news/testers-live-banner.tsx')).TestersLiveBanner,
}));

/** The conversation with Tova. It draws from the stores alone, so dragging the splitter redraws none of it. */
export const ChatColumn = memo(function ChatColumn() {
  const productId = useSelectedProduct()?.id;
  useEffect(() => void loadMarkdown(), []);
  return (
    <section className="chat">
      <ChatHead />
      <MessageList key={productId} />
      <Tasks />
      <IdeaPanel />
      <SyncBanners />
      <ExpiredBanner />
      <AiKeyBanner />
      <TestersLive />
      <Composer />
      <ChatDialogs />
    </section>
  );
});

function TestersLive() {
  const project = useSelectedEndpoint();
  const inCloud = useStore(cloud, ({ cloudStatus }) => cloudStatus[project?.id ?? ''] !== undefined);
  if (!project || !inCloud || !isAppProject(project)) return null;
  return (
    <Suspense>
      <TestersLiveBanner projectId={project.id} appName={project.name} />
    </Suspense>
  );
}

function AiKeyBanner() {
  const t = useT(workspaceMessages);
  const status = useEndpoint('aiStatus');
  if (!status?.usesAi || status.configured) return null;
  return (
    <Banner
      tone="attention"
      icon="key"
      action={<LinkButton onClick={() => openEnvSettings()}>{t('chat.openEnv')}</LinkButton>}
    >
      {t('chat.aiKeyMissing')}
    </Banner>
  );
}
