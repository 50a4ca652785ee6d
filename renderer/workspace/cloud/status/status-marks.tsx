import './status-marks.css';
import { keyIn } from '../../../../shared/messages/translate.ts';
import { endpointMode } from '../../../../shared/products/products.ts';
import type { ProjectRecord } from '../../../../shared/records/project.ts';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { type Stage, StageMark } from '../../../ui/controls/tide.tsx';
import { Icon } from '../../../ui/icons/icon.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { useStore } from '../../../ui/store.ts';
import { cloud } from '../../state/cloud.ts';
import { isSignedIn, session } from '../../state/session.ts';
import { type PublishStatus, publishStatus, statusKeys } from './publish-status.ts';

const stages: Record<PublishStatus, Stage> = {
  draft: 'draft',
  live: 'live',
  elsewhere: 'live',
  changed: 'changed',
  testing: 'testing',
  internal: 'testing',
  store: 'live',
};

const useCloudStatus = ({ id }: ProjectRecord) => useStore(cloud, (now) => now.cloudStatus[id]);

/** How far a product has come, in its row of the sidebar. */
export function RowStatus({ project }: { project: ProjectRecord }) {
  const t = useT(workspaceMessages);
  const known = useCloudStatus(project);
  const isTold = useStore(cloud, ({ cloudStatus }) => project.id in cloudStatus);
  const signedIn = useStore(session, isSignedIn);
  if (!isTold || !signedIn) return null;
  const status = publishStatus(project, known);
  const label = t.word(keyIn(statusKeys, status));
  return (
    <span className="row-status" title={known?.url ?? label}>
      <StageMark stage={stages[status]} label={label} />
    </span>
  );
}

/** The same above the chat, where a live website's mark leads to it. */
export function HeadStatus({ project }: { project: ProjectRecord }) {
  const t = useT(workspaceMessages);
  const known = useCloudStatus(project);
  const status = publishStatus(project, known);
  if (status === 'draft') return null;
  const shown = { stage: stages[status], label: t.word(keyIn(statusKeys, status)) };
  const url = endpointMode(project) === 'app' ? undefined : known?.url;
  if (!url) return <StageMark {...shown} title={shown.label} />;
  return (
    <a
      className={`st st-${shown.stage} st-link`}
      href={url}
      target="_blank"
      rel="noreferrer"
      title={`${shown.label} · ${t('chat.liveUrl', { url })}`}
    >
      <StageMark {...shown} />
      <Icon name="out" size={11} />
    </a>
  );
}

const freshMs = 3_600_000;

/** Whether the last change of the store listing has arrived. */
export function ListingBadge({ project, now }: { project: ProjectRecord; now: number }) {
  const t = useT(workspaceMessages);
  const sync = useCloudStatus(project)?.sync;
  if (sync?.status === 'failed') {
    return (
      <span className="fail" title={sync.error}>
        {t('sidebar.syncFailed')}
      </span>
    );
  }
  return sync && now - Date.parse(sync.at) < freshMs ? <span>{t('sidebar.synced')}</span> : null;
}
