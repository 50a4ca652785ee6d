import { lazy, Suspense, useMemo } from 'react';
import { useStore } from '../../ui/store.ts';
import { openFileView } from '../preview/preview-actions.ts';
import { cloud } from '../state/cloud.ts';
import { useEndpoint } from '../state/endpoint.ts';
import { useIsBroughtIn } from '../state/products.ts';
import { cardPaths } from './file-names.ts';

const FileCards = lazy(async () => ({ default: (await import('./file-cards.tsx')).FileCards }));

interface ReplyFilesProps {
  text: string;
  madeFiles?: string[];
  endpointId?: string;
}

/** The cards under a reply, which are loaded with the first one that names a file. */
export function ReplyFiles({ text, madeFiles, endpointId }: ReplyFilesProps) {
  const selectedId = useEndpoint('projectId');
  const isBroughtIn = useIsBroughtIn();
  const paths = useMemo(() => cardPaths(text, madeFiles), [text, madeFiles]);
  const projectId = endpointId ?? selectedId;
  const live = useStore(cloud, ({ cloudStatus }) => (projectId ? cloudStatus[projectId] : undefined));
  if (!projectId || paths.length === 0) return null;
  return (
    <Suspense>
      <FileCards
        projectId={projectId}
        paths={paths}
        publishedUrl={live?.url}
        changed={live?.changedList}
        onView={isBroughtIn ? undefined : openFileView}
      />
    </Suspense>
  );
}
