import { useEffect, useState } from 'react';
import { loadableUrl, projectFileUrl } from '../../../shared/products/project-file.ts';
import type { FileBytes } from '../../../shared/records/project-files.ts';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { velmora } from '../../ui/bridge.ts';
import { Button } from '../../ui/controls/button.tsx';
import { SpinnerLine } from '../../ui/controls/tide.tsx';
import { useLoaded } from '../../ui/hooks/use-loaded.ts';
import { useT } from '../../ui/language/locale.ts';
import { ErrorNotice } from '../../ui/notices/notice.tsx';
import type { FileView } from '../state/endpoint.ts';

interface FileContentProps {
  view: FileView;
  /** Another one when the project's files have changed: what this one holds stays in place until it is read again. */
  version?: string;
  onOpenApp(): void;
}

/** What a file holds is foreign: a page runs without an origin, and a document doesn't run at all. */
export function FileContent({ view, version, onOpenApp }: FileContentProps) {
  const t = useT(workspaceMessages);
  const { projectId, path } = view;
  // Opening the same file again gives a new view, and so shows what has been changed since.
  const { value: preview, error } = useLoaded(view, () => velmora.filePreview(projectId, path), version);
  if (error) return <ErrorNotice error={error} />;
  switch (preview?.kind) {
    case undefined:
      return <SpinnerLine>{t('file.loading')}</SpinnerLine>;
    case 'none':
      return (
        <>
          <p>{t(preview.reason === 'size' ? 'file.tooBig' : 'file.noPreview')}</p>
          <Button look="primary" onClick={onOpenApp}>
            {t('file.openApp')}
          </Button>
        </>
      );
    case 'page': {
      const src = loadableUrl(projectFileUrl(projectId, path));
      return <iframe key={version} title={path} src={src} sandbox="allow-scripts allow-forms allow-popups" />;
    }
    case 'html':
      return <iframe title={path} srcDoc={preview.html} sandbox="" />;
    case 'binary':
      return <Media path={path} mime={preview.mime} data={preview.data} />;
  }
}

function Media({ path, mime, data }: { path: string; mime: string; data: FileBytes }) {
  const [src, setSrc] = useState<string>();
  useEffect(() => {
    const address = URL.createObjectURL(new Blob([data], { type: mime }));
    setSrc(address);
    return () => URL.revokeObjectURL(address);
  }, [data, mime]);
  if (!src) return null;
  if (mime.startsWith('image/')) return <img src={src} alt={path} draggable={false} />;
  // biome-ignore lint/a11y/useMediaCaption: the person's own file
  if (mime.startsWith('video/')) return <video src={src} controls />;
  // biome-ignore lint/a11y/useMediaCaption: the person's own file
  if (mime.startsWith('audio/')) return <audio src={src} controls />;
  // The browser's own bar would double the viewer's, and offer a cloud drive that isn't ours.
  return <iframe title={path} src={`${src}#toolbar=0&navpanes=0&view=FitH`} />;
}
