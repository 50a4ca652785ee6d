import type { Cloud } from '../cloud.ts';
import { Refusal, type Routes, textOf } from '../http/router.ts';
import type { ModelRule, ModelScript } from '../model/script.ts';
import type { PlannedAnswer, Watch } from './watch.ts';

/** What tests turn and look at. `client.ts` beside this file calls it. */
export function controlRoutes(cloud: Cloud, watch: Watch, script: ModelScript): Routes {
  return {
    'GET /dev/requests': ({ query }) => {
      const path = query.get('path');
      return { requests: watch.requests.filter((seen) => !path || seen.path === path) };
    },
    'POST /dev/answers': ({ body }) => {
      if (!textOf(body.path)) throw new Refusal(400, 'a planned answer needs a path');
      watch.plan(body as unknown as PlannedAnswer);
    },
    'POST /dev/model': ({ body }) => script.add((body.rules as ModelRule[]) ?? []),
    'POST /dev/release': async ({ body }) => {
      const name = textOf(body.name);
      if (!(await watch.holds.release(name))) throw new Refusal(409, `nothing is held under "${name}"`);
    },
    'POST /dev/clock': ({ body }) => {
      watch.clockShiftMs += Number(body.forwardMs) || 0;
      return { now: new Date(cloud.now()).toISOString() };
    },
    'PATCH /dev/settings': ({ body }) => Object.assign(cloud.settings, body),
    'GET /dev/mail': ({ query }) => ({ mails: cloud.mailbox.list(query.get('to') ?? undefined) }),
    'POST /dev/end-sessions': () => cloud.accounts.endSessions(),
    'POST /dev/reset': () => {
      watch.forget();
      script.forget();
    },
  };
}
