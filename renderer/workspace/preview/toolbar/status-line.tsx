import type { ProjectRecord } from '../../../../shared/records/project.ts';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { classes } from '../../../ui/controls/classes.ts';
import { clockTime } from '../../../ui/labels/dates.ts';
import { useT } from '../../../ui/language/locale.ts';
import { endpointLabelKey, isAppProject } from '../../products/endpoint-kind.ts';
import { useEndpoint } from '../../state/endpoint.ts';
import { usePreviewStatus } from '../preview-status.ts';
import { PreviewAddressBar } from './address-bar.tsx';

interface StatusLineProps {
  project: ProjectRecord;
  /** When a turn last ended with the preview running. */
  updatedAt?: number;
}

const statusKeys = {
  starting: 'preview.starting',
  stopped: 'preview.notStarted',
  error: 'preview.didNotStart',
} as const;

/** Whose preview this is, how it stands, and where its page is. */
export function StatusLine({ project, updatedAt }: StatusLineProps) {
  const t = useT(workspaceMessages);
  const status = usePreviewStatus();
  const url = useEndpoint('preview')?.url ?? undefined;
  const title = t('workspace.previewTitle', { endpoint: t(endpointLabelKey(project)) });
  return (
    <>
      <i className={classes('dot', status)} />
      <b title={url}>{title}</b>
      {status && status !== 'ready' && <small>{t(statusKeys[status])}</small>}
      {status === 'ready' && !isAppProject(project) && <PreviewAddressBar projectId={project.id} />}
      {status === 'ready' && updatedAt && (
        <small title={t('preview.updatedAtTitle')}>
          {t('preview.updatedAt', { time: clockTime(updatedAt) })}
        </small>
      )}
    </>
  );
}
