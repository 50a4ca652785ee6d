import { useEffect, useState } from 'react';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { BoardPane } from './board-pane.tsx';

let LoadedPane: typeof BoardPane | undefined;

export async function loadBoardPane(): Promise<void> {
  LoadedPane = (await import('./board-pane.tsx')).BoardPane;
}

/** Loads the board when it is first shown. With `lazy`, React would hold it back for 300 ms. */
export function BoardPlace({ project }: { project: ProjectRecord }) {
  const [isLoaded, setLoaded] = useState(LoadedPane !== undefined);
  useEffect(() => {
    loadBoardPane().then(
      () => setLoaded(true),
      (failure) =>
        setLoaded(() => {
          throw failure;
        }),
    );
  }, []);
  return isLoaded && LoadedPane && <LoadedPane project={project} />;
}
