import { velmora } from '../../ui/bridge.ts';
import { patch, watch } from '../../ui/store.ts';
import { application } from '../state/application.ts';
import { products } from '../state/products.ts';

export async function markWelcomed(): Promise<void> {
  const hints = application.get().onboarding?.hints ?? {};
  patch(application, { onboarding: { welcomed: true, hints } });
  patch(application, { onboarding: await velmora.onboardingSet({ welcomed: true }) });
}

/** Who gets a first product is no stranger any more. Answers how to stop. */
export const welcomeOwners = (): (() => void) =>
  watch(
    products,
    ({ projects }) => projects.length > 0,
    (hasProducts) => {
      if (hasProducts) markWelcomed();
    },
  );
