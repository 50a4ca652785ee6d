import { useState } from 'react';
import type { GitRunResult, GitState } from '../../../shared/bridge/areas/git.ts';
import { releaseMessages } from '../../messages/release/release-messages.ts';
import { velmora } from '../../ui/bridge.ts';
import { useAction } from '../../ui/hooks/use-action.ts';
import { useLoaded } from '../../ui/hooks/use-loaded.ts';
import { listed } from '../../ui/labels/listed.ts';
import { currentT } from '../../ui/language/locale.ts';
import { type ConfirmBox, confirm } from '../../ui/modal/confirm.tsx';

export type GitAction =
  'create' | 'link' | 'pull' | 'push' | 'resolve' | 'sync' | 'invite' | 'transfer' | 'auto' | 'unlink';

/** Asked again `withKeys` once the person agrees that keys go to the repository. */
type GitOperation = (withKeys?: boolean) => Promise<GitRunResult>;

function keysQuestion(files: readonly string[] = []): ConfirmBox {
  const t = currentT(releaseMessages);
  const more = files.length > 5 ? [t('git.keysMore', { n: files.length - 5 })] : [];
  const body = t('git.keysBody', { files: listed([...files.slice(0, 5), ...more]) });
  return { title: t('git.keysTitle'), body, ok: t('git.keysOk'), danger: true };
}

/** A project's repository, and one action on it at a time. */
export function useRepository(projectId: string, onChanged: (code: boolean) => void) {
  const link = useLoaded<GitState>(projectId, () => velmora.gitGet(projectId));
  const [lastAction, setLastAction] = useState<GitAction>();
  const [answer, setAnswer] = useState<GitRunResult>();
  const action = useAction(async (name: GitAction, operation: GitOperation) => {
    setLastAction(name);
    let result = await operation();
    const held = !result.ok && result.code === 'keys' ? result : undefined;
    const isDeclined = held && !(await confirm(keysQuestion(held.files)));
    if (held && !isDeclined) result = await operation(true);
    link.replace(result.state);
    setAnswer(isDeclined ? undefined : result);
    if (result.ok) onChanged(name === 'pull' || name === 'resolve');
  });
  const refreshing = link.state === 'loaded' && link.reloading;
  const told = action.error ? { ok: false, message: action.error } : answer;
  return {
    link,
    projectId,
    run: action.run,
    refreshing,
    busy: action.busy || refreshing,
    lastAction,
    runs: (name: GitAction) => action.busy && lastAction === name,
    /** How the last action has ended. */
    note: action.busy ? undefined : told,
    conflictFiles: answer && !answer.ok && answer.code === 'conflict' ? (answer.files ?? []) : undefined,
  };
}

export type Repository = ReturnType<typeof useRepository>;
