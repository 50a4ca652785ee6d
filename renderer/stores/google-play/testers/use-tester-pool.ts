import { useEffect, useState } from 'react';
import type { TesterPool } from '../../../../shared/records/publishing/release-workflow.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { velmora } from '../../../ui/bridge.ts';
import { usePolling } from '../../../ui/hooks/time/use-polling.ts';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { useLatest } from '../../../ui/hooks/use-latest.ts';
import { useT } from '../../../ui/language/locale.ts';
import { parseEmailList } from '../../listing/draft-texts.ts';
import { useWizard } from '../wizard-context.ts';

const pollMs = 30_000;
const lower = (emails: readonly string[] | undefined) => (emails ?? []).map((email) => email.toLowerCase());

/** The people who test each other's apps, kept fresh while the step is shown. */
export function useTesterPool() {
  const t = useT(releaseMessages);
  const { workflow, emails, testerShortage, store, editWorkflow, editTesterText, attempt, set } = useWizard();
  const pool: TesterPool | undefined = workflow.testerPool;
  const [picked, setPicked] = useState<string[]>([]);
  const [fallback, setFallback] = useState<string[]>([]);
  const [message, setMessage] = useState('');

  const show = (told: TesterPool | undefined) =>
    // asked without an app, the cloud can't tell who is on this one's list
    told &&
    editWorkflow((now) => ({
      ...now,
      testerPool: {
        ...told,
        inList: lower([...new Set([...(now.testerPool?.inList ?? []), ...(told.inList ?? [])])]),
      },
    }));

  async function read() {
    const { pool: told } = await velmora.testerPool({ action: 'state' });
    show(told);
    const unnamed = told?.joined && !told.others && told.members > 0;
    setFallback(
      unnamed ? lower((await velmora.testerPool({ action: 'pick', exclude: [], max: 50 })).emails) : [],
    );
  }
  // the next look comes anyway
  const refresh = useLatest(() => read().catch(() => {}));
  useEffect(() => void refresh.current(), [refresh]);
  usePolling(() => refresh.current(), pollMs);

  async function pick() {
    const answer = await velmora.testerPool({
      action: 'pick',
      exclude: emails,
      max: Math.max(1, testerShortage),
    });
    const listedNow = parseEmailList(store.get().testerText);
    const fresh = lower(answer.emails).filter((email) => !listedNow.includes(email));
    setMessage(fresh.length ? t('release.poolPicked', { n: fresh.length }) : t('release.poolEmpty'));
    if (!fresh.length) return;
    editTesterText([...listedNow, ...fresh].join('\n'));
    setPicked((now) => [...now, ...fresh]);
  }

  const { run, busy } = useAction((action: 'pick' | 'join' | 'leave') =>
    attempt(async () => {
      set({ notice: '' });
      setMessage('');
      if (action === 'pick') await pick();
      else show((await velmora.testerPool({ action })).pool);
    }),
  );

  const poolSet = new Set([...lower(pool?.inList), ...picked]);
  return {
    joined: pool?.joined,
    email: pool?.email ?? '',
    members: pool?.members ?? 0,
    others: pool?.others ?? fallback,
    fromPool: emails.filter((email) => poolSet.has(email)).length,
    message,
    busy,
    runPoolAction: run,
    refreshTesterPool: () => refresh.current(),
  };
}

export type PoolView = ReturnType<typeof useTesterPool>;
