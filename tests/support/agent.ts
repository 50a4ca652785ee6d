import type { Page } from 'playwright-core';
import type { ModelAnswer } from '../../dev/cloud/control/client.ts';
import type { BridgeMemberName, VelmoraBridge } from '../../shared/bridge/index.ts';
import type { SessionEvent } from '../../shared/records/session-event.ts';
import { callBridge } from './call-bridge.ts';
import type { RunningTova } from './start-tova.ts';

/** In the window's page. */
declare const velmora: VelmoraBridge;
declare const heard: SessionEvent[];

/** The page's bridge, for requests made from here. */
export const bridgeOf = (page: Page) =>
  new Proxy({} as VelmoraBridge, {
    get:
      (_bridge, member: BridgeMemberName) =>
      async (...args: unknown[]) => {
        const outcome = await callBridge(page, member, ...args);
        if ('message' in outcome) throw new Error(outcome.message);
        return outcome.answer;
      },
  });

export async function signIn(
  { page, cloud }: Pick<RunningTova, 'page' | 'cloud'>,
  email = 'nina@example.com',
) {
  const bridge = bridgeOf(page);
  await bridge.authOtpSend(email);
  const [mail] = await cloud.mails(email);
  await bridge.authOtpVerify(email, mail?.code ?? '');
}

/** Answers a function that tells all that the page has heard of a project since. */
export async function listenToSessions(page: Page) {
  await page.evaluate(() => {
    Object.assign(window, { heard: [] });
    velmora.onSessionEvent((event) => heard.push(event));
  });
  return (id: string) =>
    page.evaluate(
      (wanted) => heard.filter(({ projectId }) => projectId === wanted).map(({ event }) => event),
      id,
    );
}

/** An answer of the scripted model that calls one tool. */
export const calling = (name: string, input: object = {}): ModelAnswer => ({ tools: [{ name, input }] });

export const brief = {
  audience: 'Neighbours',
  job: 'Borrow tools',
  flow: 'Look, ask, fetch',
  mustHave: ['A list of tools'],
  monetization: 'Free',
  login: 'None',
};
