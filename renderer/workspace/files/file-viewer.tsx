import { useState } from 'react';
import { isPage } from '../../../shared/file-kinds.ts';
import { addressUnder } from '../../../shared/products/project-file.ts';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { velmora } from '../../ui/bridge.ts';
import { IconButton } from '../../ui/controls/button.tsx';
import { friendlyError } from '../../ui/errors/friendly-error.ts';
import { useT } from '../../ui/language/locale.ts';
import { ErrorNotice } from '../../ui/notices/notice.tsx';
import { useNewestVersion } from '../preview/page/use-fresh-page.ts';
import type { FileView } from '../state/endpoint.ts';
import { DocExportMenu } from './doc-export-menu.tsx';
import { ExtensionLabel } from './extension-label.tsx';
import { FileContent } from './file-content.tsx';
import { fileName } from './file-names.ts';

interface FileViewerProps {
  view: FileView;
  /** Where the file's project runs, if it does. */
  previewUrl?: string | null;
  onClose(): void;
}

/** Keyed by its file, so that nothing it holds is seen with another. */
export function FileViewer({ view, previewUrl, onClose }: FileViewerProps) {
  const t = useT(workspaceMessages);
  const { projectId, path, online } = view;
  const version = useNewestVersion(projectId);
  const [error, setError] = useState('');
  const act = (action: 'open' | 'reveal') => {
    setError('');
    velmora.projectFileAction(projectId, path, action).catch((failure) => setError(friendlyError(failure)));
  };
  const onlinePage = isPage(path) && online && previewUrl && addressUnder(previewUrl, online);
  return (
    <div className="file-viewer">
      <header>
        <ExtensionLabel path={path} />
        <b className="cut" title={path}>
          {fileName(path)}
        </b>
        <small className="cut">{path.includes('/') && path}</small>
        <DocExportMenu projectId={projectId} path={path} onError={setError} />
        <IconButton size="small" icon="external" title={t('file.openApp')} onClick={() => act('open')} />
        <IconButton size="small" icon="folder" title={t('file.reveal')} onClick={() => act('reveal')} />
        <IconButton size="small" icon="x" title={t('file.close')} onClick={onClose} />
      </header>
      <ErrorNotice error={error} />
      <div className="file-body">
        {onlinePage ? (
          <iframe
            key={version}
            title={path}
            src={onlinePage}
            sandbox="allow-scripts allow-same-origin allow-forms allow-popups"
          />
        ) : (
          <FileContent view={view} version={version} onOpenApp={() => act('open')} />
        )}
      </div>
    </div>
  );
}
