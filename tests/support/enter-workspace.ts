import type { Page } from 'playwright-core';
import type { controlCloud } from '../../dev/cloud/control/client.ts';
import type { VelmoraBridge } from '../../shared/bridge/index.ts';
import { signIn } from './agent.ts';

/** In the window's page. */
declare const velmora: VelmoraBridge;

/** Signs in as somebody who has seen the welcome and the hints, which float over the controls at times of their own. */
export async function enterWorkspace(
  page: Page,
  cloud: ReturnType<typeof controlCloud>,
  email?: string,
): Promise<void> {
  await signIn({ page, cloud }, email);
  const hints = { tools: true, preview: true, rollback: true, queue: true, profile: true, shared: true };
  await page.evaluate((seen) => velmora.onboardingSet({ welcomed: true, hints: seen }), hints);
  await page.reload();
  await page.locator('.layout').waitFor();
}
