import { lazy, Suspense, useEffect } from 'react';
import { onOpenEnv } from '../../release/cloud-app/env-request.ts';
import { useStore } from '../../ui/store.ts';
import { dialogs } from '../state/dialogs.ts';
import { products } from '../state/products.ts';
import { openEnvSettings } from './open-manage.ts';

const ManagePanel = lazy(async () => ({ default: (await import('./manage-panel.tsx')).ManagePanel }));
const GoLive = lazy(async () => ({ default: (await import('./go-live.tsx')).GoLive }));

/** Where an endpoint is managed and brought to its users. */
export function ManageDialogs() {
  const { manage, goLive, login } = useStore(dialogs);
  const wanted = (manage ?? goLive)?.projectId;
  const target = useStore(products, ({ projects }) => projects.find(({ id }) => id === wanted));
  useEffect(() => onOpenEnv(openEnvSettings), []);
  // They step aside for a sign-in, and come back after it.
  if (login) return null;
  return (
    <Suspense>
      {goLive && target && <GoLive key={target.id} endpoint={target} auto={goLive.auto} />}
      {manage && target && <ManagePanel key={JSON.stringify(manage)} request={manage} project={target} />}
    </Suspense>
  );
}
