import type { AuthState } from '../../shared/bridge/areas/account.ts';
import { noteAuthChange } from '../account/session-expiry.ts';
import { velmora } from '../common/bridge.ts';
import { patch, watch } from '../common/store.ts';
import { replayOnboarding } from './account/settings-entries.ts';
import { watchUsage } from './account/usage-summary.ts';
import { watchCloud } from './cloud/watch-cloud.ts';
import { routeSessionEvent } from './events/route-session-event.ts';
import { watchLongTurns } from './hints/show-hint.ts';
import { openProduct } from './products/open-project.ts';
import { refreshProjects } from './products/refresh-projects.ts';
import { offerComposerFocus } from './sending/focus-composer.ts';
import { keepUnsent } from './sending/keep-unsent.ts';
import { watchQueues } from './sending/queue/flush-queue.ts';
import { rejoinTurns } from './sending/rejoin-turns.ts';
import { application } from './state/application.ts';
import { productGroups, products } from './state/products.ts';
import { session } from './state/session.ts';

/** Fills the stores and keeps them current. Answers how to stop. */
export function startWorkspace(): () => void {
  velmora.getAppInfo().then((appInfo) => patch(application, { appInfo }));
  velmora.onboardingGet().then((onboarding) => patch(application, { onboarding }));
  openFirstProduct();
  const ends = [
    follow(velmora.authState, velmora.onAuthChanged, takeAuth),
    follow(velmora.seedState, velmora.onSeedState, (seedStatus) => patch(application, { seedStatus })),
    velmora.onOnboardingReplay(replayOnboarding),
    velmora.onSessionEvent(routeSessionEvent),
    velmora.onPublishRemoteBuild(async (event) =>
      (await import('../publishing/board/state/run-work.ts')).handleRemoteBuild(event),
    ),
    watchUsage(),
    watchQueues(),
    keepUnsent(),
    watchLongTurns(),
    watchCloud(),
    watch(products, ({ selectedId }) => selectedId, offerComposerFocus),
  ];
  return () => {
    for (const end of ends) end();
  };
}

async function openFirstProduct(): Promise<void> {
  await refreshProjects();
  await rejoinTurns();
  const [first] = productGroups();
  if (first && !products.get().selectedId) await openProduct(first);
}

/** Asks once and listens from then on; an answer that an event has overtaken is dropped. */
function follow<Value>(
  ask: () => Promise<Value>,
  listen: (heard: (value: Value) => void) => () => void,
  take: (value: Value) => void,
): () => void {
  let overtaken = false;
  ask().then((value) => overtaken || take(value));
  return listen((value) => {
    overtaken = true;
    take(value);
  });
}

function takeAuth(auth: AuthState): void {
  const ended = noteAuthChange(auth);
  session.set(({ expired }) => ({ auth, expired: ended || (expired && !auth.user) }));
}
