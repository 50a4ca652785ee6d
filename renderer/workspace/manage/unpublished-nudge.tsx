import './unpublished-nudge.css';
import { useState } from 'react';
import type { AssistantMessage } from '../../../shared/records/chat-message.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { velmora } from '../../ui/bridge.ts';
import { Button, LinkButton } from '../../ui/controls/button.tsx';
import { useT } from '../../ui/language/locale.ts';
import { useStore } from '../../ui/store.ts';
import { useActionState } from '../chat/cards/action-states.ts';
import { publishStatus } from '../cloud/status/publish-status.ts';
import { relativeTime } from '../products/relative-time.ts';
import { cloud } from '../state/cloud.ts';
import { publishWebsite } from './open-manage.ts';

/** Under the last reply: visitors still see an older version. */
export function UnpublishedNudge({ project, reply }: { project: ProjectRecord; reply: AssistantMessage }) {
  const t = useT(workspaceMessages);
  const known = useStore(cloud, (now) => now.cloudStatus[project.id]);
  const answered = useActionState(reply.id);
  const [unfolded, setUnfolded] = useState(false);
  const isProposed = reply.action?.kind === 'publish_web' && !answered;
  if (!known || publishStatus(project, known) !== 'changed' || isProposed) return null;
  const { changedFiles, changedList, publishedAt } = known;
  const time = publishedAt ? relativeTime(publishedAt, t) : t('preview.lastPublish');
  const toggle = () => {
    if (!unfolded) velmora.track('ui.unpub.files');
    setUnfolded(!unfolded);
  };
  return (
    <aside className="unpublished st-changed">
      <i className="tide" />
      <div>
        {t(changedFiles ? 'chat.unpublished' : 'chat.unpublishedSome', { n: changedFiles, time })}{' '}
        {changedList.length > 0 && (
          <LinkButton aria-expanded={unfolded} onClick={toggle}>
            {t(unfolded ? 'chat.unpublishedHide' : 'chat.unpublishedShow')}
          </LinkButton>
        )}
        {unfolded && (
          <ul>
            {changedList.map((path) => (
              <li key={path}>
                <code>{path}</code>
              </li>
            ))}
            {changedFiles > changedList.length && <li className="faint">…</li>}
          </ul>
        )}
      </div>
      <Button size="small" onClick={() => publishWebsite(project.id)}>
        {t('preview.publishUpdate')}
      </Button>
    </aside>
  );
}
