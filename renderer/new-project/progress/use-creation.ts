import { useCallback, useEffect, useState } from 'react';
import type { SeedState } from '../../../shared/bridge/areas/app.ts';
import { unsentWhileMaking } from '../../../shared/bridge/areas/chat.ts';
import type { EndpointMode, ProjectRecord } from '../../../shared/records/project.ts';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { velmora } from '../../ui/bridge.ts';
import { useAction } from '../../ui/hooks/use-action.ts';
import { currentT } from '../../ui/language/locale.ts';
import { useStoppable } from '../../ui/stopping/use-stoppable.ts';
import { advanceCreation, type Progress } from './create-stages.ts';

/** One way to a new project, ready to be gone. */
export interface Creation {
  /** The person's own sentence, or the name they gave. */
  title: string;
  mode: EndpointMode;
  firstPrompt?: string;
  /** They go with the first prompt. */
  files?: readonly File[];
  /** It comes from a repository and stays as it is. */
  adopting?: boolean;
  make(): Promise<ProjectRecord>;
}

/** Opens the project, and takes away the screen that has made it. */
export type OnCreated = (
  project: ProjectRecord,
  firstPrompt?: string,
  files?: readonly File[],
) => Promise<void>;

const beginning: Progress = { stage: 'prepare', log: [] };

function useCreateProgress() {
  const [progress, setProgress] = useState(beginning);
  const takeSeed = useCallback(({ status, percent }: SeedState) => {
    if (status === 'extracting') setProgress((now) => ({ ...now, fetched: percent }));
  }, []);
  useEffect(() => {
    const ends = [
      velmora.onSeedState(takeSeed),
      velmora.onSessionEvent(({ projectId, event }) => {
        if (projectId === 'new') setProgress((now) => advanceCreation(now, event));
      }),
    ];
    return () => {
      for (const end of ends) end();
    };
  }, [takeSeed]);
  const begin = (start: Pick<Progress, 'log' | 'adopting'>) => {
    setProgress({ ...beginning, ...start });
    velmora.seedState().then(takeSeed);
  };
  return { progress, setProgress, begin };
}

/** Makes one project at a time. `plan` may throw what stands in the way; that is told like any failure. */
export function useCreation(onCreated: OnCreated) {
  const { progress, setProgress, begin } = useCreateProgress();
  const [creation, setCreation] = useState<Creation>();
  const { untilStopped, stop } = useStoppable();
  const { run, busy, error, clearError } = useAction(async (plan: () => Creation) => {
    setProgress(beginning);
    const planned = plan();
    const t = currentT(workspaceMessages);
    setCreation(planned);
    const line = t(planned.mode === 'app' ? 'newProject.creatingApp' : 'newProject.creating');
    begin({ log: [line], adopting: planned.adopting });
    const { firstPrompt } = planned;
    const keepFirst = (text?: string) => velmora.chatKeepUnsent(unsentWhileMaking, text ? [{ text }] : []);
    // The window may be closed before the product stands, which goes on meanwhile.
    void keepFirst(firstPrompt);
    const project = await untilStopped(planned.make).finally(keepFirst);
    if (!project) return undefined;
    setProgress((now) => ({ ...now, stage: 'open' }));
    await onCreated(project, planned.firstPrompt, planned.files);
    return project;
  });
  return { create: run, stop, running: busy ? creation : undefined, progress, error, clearError };
}
