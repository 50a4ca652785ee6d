import type { Cloud } from '../cloud.ts';
import { type Call, Refusal, type Routes } from '../http/router.ts';

/** As it was sent, with the time it came. */
type Report = Record<string, unknown> & {
  received: string;
  /** The account, when the sender was signed in. */
  user?: string;
};

export type Telemetry = Record<'events' | 'errors' | 'feedback', Report[]>;

const room: Record<keyof Telemetry, number> = { events: 5000, errors: 500, feedback: 500 };

/** Usage events, error reports and feedback: kept, and `readable` at a control address. */
export function telemetry({ accounts, keep, now }: Cloud, { readable }: { readable: boolean }): Routes {
  const kept = keep<Telemetry>('telemetry', { events: [], errors: [], feedback: [] }, { '*': [{}] });

  function store(kind: keyof Telemetry, call: Call, reports: Record<string, unknown>[]) {
    const received = new Date(now()).toISOString();
    const user = accounts.userOf(call)?.email;
    kept.change((value) => {
      const added = reports.map((report) => ({ ...report, received, user }));
      value[kind] = [...value[kind], ...added].slice(-room[kind]);
    });
  }

  return {
    'POST /api/telemetry/events': (call) => {
      const { events, ...sender } = call.body;
      if (!Array.isArray(events) || events.length > 100)
        throw new Refusal(400, 'a batch holds up to 100 events');
      store(
        'events',
        call,
        events.map((event) => ({ ...sender, ...event })),
      );
    },
    'POST /api/telemetry/errors': (call) => store('errors', call, [call.body]),
    'POST /api/feedback': (call) => store('feedback', call, [call.body]),
    ...(readable && { 'GET /dev/telemetry': () => kept.value }),
  };
}
