import type { Cloud } from './cloud.ts';
import { Refusal, type Routes } from './router.ts';

interface Report {
  received: string;
  /** The account, when the sender was signed in. */
  user?: string;
}

/** Usage events, error reports and feedback: kept, and readable at the control address. */
export function telemetry({ accounts, keep, now }: Cloud): Routes {
  const kept = keep('telemetry', {
    events: [] as (Report & Record<string, unknown>)[],
    errors: [] as (Report & Record<string, unknown>)[],
    feedback: [] as (Report & Record<string, unknown>)[],
  });
  type Kind = keyof typeof kept.value;
  const room: Record<Kind, number> = { events: 5000, errors: 500, feedback: 500 };

  function store(kind: Kind, user: string | undefined, reports: Record<string, unknown>[]) {
    const received = new Date(now()).toISOString();
    kept.change((value) => {
      value[kind] = [...value[kind], ...reports.map((report) => ({ ...report, received, user }))].slice(
        -room[kind],
      );
    });
  }

  return {
    'POST /api/telemetry/events': ({ headers, body }) => {
      const { events, ...sender } = body;
      if (!Array.isArray(events) || events.length > 100)
        throw new Refusal(400, 'a batch holds up to 100 events');
      const user = accounts.userOf({ headers })?.email;
      store(
        'events',
        user,
        events.map((event) => ({ ...sender, ...event })),
      );
    },
    'POST /api/telemetry/errors': ({ headers, body }) =>
      store('errors', accounts.userOf({ headers })?.email, [body]),
    'POST /api/feedback': ({ headers, body }) =>
      store('feedback', accounts.userOf({ headers })?.email, [body]),
    'GET /dev/telemetry': () => kept.value,
  };
}
