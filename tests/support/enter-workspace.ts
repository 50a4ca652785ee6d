import type { Page } from 'playwright-core';
import type { controlCloud } from '../../dev/cloud/control/client.ts';
import type { VelmoraBridge } from '../../shared/bridge/index.ts';

/** In the window's page. */
declare const velmora: VelmoraBridge;

const email = 'nina@example.com';

/** Signs in as somebody who has seen the welcome and the hints, which float over the controls at times of their own. */
export async function enterWorkspace(page: Page, cloud: ReturnType<typeof controlCloud>): Promise<void> {
  await page.evaluate((to) => velmora.authOtpSend(to), email);
  const [mail] = await cloud.mails(email);
  await page.evaluate(([to, code]) => velmora.authOtpVerify(to, code), [email, mail?.code ?? ''] as const);
  const hints = { tools: true, preview: true, rollback: true, queue: true, profile: true };
  await page.evaluate((seen) => velmora.onboardingSet({ welcomed: true, hints: seen }), hints);
  await page.reload();
  await page.locator('.layout').waitFor();
}
