import { useState } from 'react';
import { isViewable } from '../../../shared/file-kinds.ts';
import { addressUnder } from '../../../shared/products/project-file.ts';
import type { ProjectFileInfo } from '../../../shared/records/project-files.ts';
import { formatBytes } from '../../../shared/text/format-bytes.ts';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { velmora } from '../../ui/bridge.ts';
import { Button, IconButton } from '../../ui/controls/button.tsx';
import { onFirstClick } from '../../ui/controls/input/first-click.ts';
import { useAction } from '../../ui/hooks/use-action.ts';
import { useLoaded } from '../../ui/hooks/use-loaded.ts';
import { useT } from '../../ui/language/locale.ts';
import { ErrorNotice, Notice } from '../../ui/notices/notice.tsx';
import type { FileView } from '../state/endpoint.ts';
import { ExtensionLabel } from './extension-label.tsx';
import { fileName } from './file-names.ts';

/** The other systems have no clipboard for files. */
const canCopyFiles = /Mac|Windows/.test(navigator.userAgent);

interface Published {
  /** The website's live address. */
  publishedUrl?: string | null;
  /** The paths that have changed since it went live. */
  changed?: readonly string[];
}

interface CardProps extends Published {
  projectId: string;
  /** Missing where nothing can be shown: the system's programs open the files then. */
  onView?(view: FileView): void;
}

export function FileCards({ paths, ...card }: CardProps & { paths: string[] }) {
  const { projectId } = card;
  const files = useLoaded([projectId, ...paths].join('|'), () => velmora.projectFiles(projectId, paths));
  if (!files.value?.length) return null;
  return (
    <ul className="file-cards">
      {files.value.map((file) => (
        <FileCard key={file.path} file={file} {...card} />
      ))}
    </ul>
  );
}

function FileCard({ file, projectId, onView, ...published }: CardProps & { file: ProjectFileInfo }) {
  const t = useT(workspaceMessages);
  const { path, size, online } = file;
  const view = isViewable(path) ? onView : undefined;
  const [copied, setCopied] = useState(false);
  const { run, error } = useAction(async (action: 'open' | 'reveal' | 'copy') => {
    setCopied(false);
    if (action === 'open' && view) return view({ projectId, path, online });
    await velmora.projectFileAction(projectId, path, action);
    setCopied(action === 'copy');
  });
  const openTitle = view ? t('file.openTitle') : undefined;
  return (
    <li>
      <div className="file-card">
        <ExtensionLabel path={path} />
        <div className="says">
          <button type="button" title={openTitle ?? t('file.open')} onClick={onFirstClick(() => run('open'))}>
            <span className="cut" title={path}>
              {fileName(path)}
            </span>
          </button>
          <small>
            {path.includes('/') && <span className="cut">{`${path} ·`}</span>}
            <span>{formatBytes(size)}</span>
          </small>
          <small>
            <Whereabouts file={file} {...published} />
          </small>
        </div>
        <Button size="small" title={openTitle} onClick={onFirstClick(() => run('open'))}>
          {t('file.open')}
        </Button>
        <IconButton size="small" icon="folder" title={t('file.reveal')} onClick={() => run('reveal')} />
        {canCopyFiles && (
          <IconButton size="small" icon="copy" title={t('file.copy')} onClick={() => run('copy')} />
        )}
      </div>
      <ErrorNotice error={error} />
      {copied && (
        <Notice tone="success" live>
          {t('file.copied')}
        </Notice>
      )}
    </li>
  );
}

function Whereabouts({
  file: { path, online },
  publishedUrl,
  changed,
}: Published & { file: ProjectFileInfo }) {
  const t = useT(workspaceMessages);
  if (online === null) return t('file.localOnly');
  if (!publishedUrl || changed?.includes(path)) return t('file.onlineAfterPublish');
  return (
    <a href={addressUnder(publishedUrl, online)} target="_blank" rel="noreferrer">
      {t('file.onlineAt')}
    </a>
  );
}
